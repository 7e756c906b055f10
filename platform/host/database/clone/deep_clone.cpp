/*
 * Copies objects within one drawing or into another, all or nothing. After the checks in
 * deepCloneObjects, a DeepClone tells the editor's reactors and works inside a transaction: it
 * clones what was asked for, brings along hard-referenced objects if the drawing is another, lets
 * reactors refuse, and then translates the references in the clones. The mapping ties these passes
 * together, since it records what was copied and also serves as the work list. Translation has to
 * come last because it needs the finished mapping.
 */
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/clone/object_clone.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/tables/optional_tables.h"
#include "platform/host/database/transaction_manager.h"
#include "platform/host/editor/editor_reactor.h"

namespace {

/// One deep clone, from the first notification to the last.
class DeepClone {
public:
    DeepClone(AcDbDatabase& source, AcDbDatabase& destination, AcDbIdMapping& mapping)
        : source_(source), destination_(destination), mapping_(mapping), first_(mapping.size()) {
        // A mapping that arrives with 3 pairs gives first_ = 3: the passes start at index 3, while
        // lookups by key still find the earlier pairs.
        mapping.setDatabases(&source, &destination);
    }

    Acad::ErrorStatus run(const AcDbObjectIdArray& ids, AcDbObjectId owner) {
        acedEditor()->notify("beginDeepClone", [&](AcEditorReactor& reactor) {
            reactor.beginDeepClone(&destination_, mapping_);
        });
        // The transaction opens and closes within this call, so reactors hear of the end or the
        // abort only after the changes have been kept or taken back.
        const Acad::ErrorStatus status = cloneAllOrNothing(ids, owner);
        if (status == Acad::eOk) {
            acedEditor()->notify("endDeepClone",
                                 [&](AcEditorReactor& reactor) { reactor.endDeepClone(mapping_); });
        } else {
            acedEditor()->notify("abortDeepClone", [&](AcEditorReactor& reactor) {
                reactor.abortDeepClone(mapping_);
            });
        }
        return status;
    }

private:
    /// The transaction also takes back what reactors have added to a clone that is abandoned.
    Acad::ErrorStatus cloneAllOrNothing(const AcDbObjectIdArray& ids, AcDbObjectId owner) {
        AcDbTransactionManager& transactions = *destination_.transactionManager();
        const int outerLevels = transactions.numActiveTransactions();
        transactions.startTransaction();

        Acad::ErrorStatus status = clonePrimaries(ids, owner);
        // Within one drawing the targets are already there, and a clone can go on pointing at
        // them.
        if (status == Acad::eOk && &source_ != &destination_) {
            status = takeAlongHardTargets();
        }
        if (status == Acad::eOk) {
            status = askReactors();
        }
        if (status == Acad::eOk) {
            status = translateAll();
        }

        // Reactors may have left transactions of their own open, so everything above the outer
        // level is closed with the same outcome. With 1 level before and 3 now, the loop closes
        // two and leaves the caller's alone.
        for (int level = transactions.numActiveTransactions(); level > outerLevels; --level) {
            status == Acad::eOk ? transactions.endTransaction() : transactions.abortTransaction();
        }
        return status;
    }

    Acad::ErrorStatus clonePrimaries(const AcDbObjectIdArray& ids, AcDbObjectId owner) {
        for (const AcDbObjectId id : ids) {
            // One id from another drawing fails the whole clone, and the transaction then takes
            // back the objects copied before it.
            const Acad::ErrorStatus status = id.database() == &source_
                                                 ? cloneInto(id, owner, mapping_, true)
                                                 : Acad::eWrongDatabase;
            if (status != Acad::eOk) {
                return status;
            }
        }
        return Acad::eOk;
    }

    /// The mapping grows meanwhile, and what it gains is looked at in its turn.
    Acad::ErrorStatus takeAlongHardTargets() {
        // Walked by index because takeAlong appends to the mapping, which would invalidate
        // iterators.
        for (std::size_t index = first_; index < mapping_.size(); ++index) {
            const AcDbObject* original = ObjectTable::peek(mapping_[index].key());
            // A pair that is not cloned stands for something the destination already had, so the
            // references of its original are not followed.
            if (!original || !mapping_[index].isCloned()) {
                continue;
            }
            CloneFiler filer(AcDb::kWblockCloneFiler);
            Acad::ErrorStatus status = fileFieldsOut(*original, filer);
            for (const auto& [type, target] : filer.references()) {
                // Soft references bring nothing along. If their target has no counterpart in the
                // other drawing, translation sets them to null.
                const bool isHard =
                    type == AcDb::kHardPointerRef || type == AcDb::kHardOwnershipRef;
                if (isHard && status == Acad::eOk) {
                    status = takeAlong(target);
                }
            }
            if (status != Acad::eOk) {
                return status;
            }
        }
        return Acad::eOk;
    }

    /// Sees to it that something stands for `id` in the destination, and first for its owners.
    /// What lies in model space or on a layout is left behind, and that is no failure.
    Acad::ErrorStatus takeAlong(AcDbObjectId id) {
        if (id.database() != &source_ || mapping_.contains(id) || id.isEffectivelyErased()) {
            return Acad::eOk;
        }
        if (const AcDbObjectId root = rootStandingFor(id); !root.isNull()) {
            // Entered as not cloned: references get redirected to the destination's root, but the
            // root itself is neither followed nor translated. This is also where the climb through
            // the owners ends.
            mapping_.assign({id, root, false});
            return Acad::eOk;
        }
        const AcDbObject* object = ObjectTable::peek(id);
        // No pair is entered for these, so a reference to one becomes null in translation. Model
        // space itself does not get this far, because rootStandingFor has already paired it with
        // the destination's; that test must stay first.
        if (!object || isLayoutBlock(id) || isLayoutBlock(object->ownerId()) ||
            object->ownerId() == source_.layoutDictionaryId()) {
            return Acad::eOk;
        }
        // Climbs until an owner is mapped or left behind. For a layer the owner is the layer
        // table, which is paired with the destination's table, and the layer is then cloned into
        // that.
        if (const Acad::ErrorStatus status = takeAlong(object->ownerId()); status != Acad::eOk) {
            return status;
        }
        // Any other owner has brought what it owns, or was there before with content of its own.
        const AcDbObjectId owner = mapping_.valueOf(object->ownerId());
        // The mapping is asked a second time because cloning the owner may have entered `id` as
        // well.
        if (mapping_.contains(id) || !holdsByName(owner)) {
            return Acad::eOk;
        }
        // A dictionary comes without its entries, so that a single needed entry does not drag in
        // the rest. Entries follow when a hard reference leads to them.
        return AcDbDictionary::cast(object) ? cloneEmptyDictionary(id, owner, mapping_)
                                            : cloneInto(id, owner, mapping_, false);
    }

    // Matches the fixed roots by role, not by name: the same accessor is asked of both databases.
    // Null means that `id` is an ordinary object, which has to be cloned or left behind.
    AcDbObjectId rootStandingFor(AcDbObjectId id) const {
        for (const auto root :
             {&AcDbDatabase::blockTableId, &AcDbDatabase::layerTableId,
              &AcDbDatabase::linetypeTableId, &AcDbDatabase::textStyleTableId,
              &AcDbDatabase::viewportTableId, &AcDbDatabase::regAppTableId,
              &AcDbDatabase::namedObjectsDictionaryId, &AcDbDatabase::modelSpaceId}) {
            if ((source_.*root)() == id) {
                return (destination_.*root)();
            }
        }
        for (const OptionalTableKind& kind : optionalTableKinds()) {
            if (optionalTableId(source_, kind.table) == id) {
                return ensureOptionalTable(destination_, kind.table);
            }
        }
        return {};
    }

    static bool isLayoutBlock(AcDbObjectId id) {
        const AcDbObjectPointer<AcDbBlockTableRecord> block(id);
        return block && block->isLayout();
    }

    static bool holdsByName(AcDbObjectId id) {
        const AcDbObject* object = ObjectTable::peek(id);
        return AcDbDictionary::cast(object) || AcDbSymbolTable::cast(object);
    }

    /// A refusal stands, whatever later reactors say.
    Acad::ErrorStatus askReactors() {
        Acad::ErrorStatus refusal = Acad::eOk;
        const bool noneThrew =
            acedEditor()->notify("beginDeepCloneXlation", [&](AcEditorReactor& reactor) {
                Acad::ErrorStatus status = refusal;
                reactor.beginDeepCloneXlation(mapping_, status);
                refusal = refusal == Acad::eOk ? status : refusal;
            });
        // When notify answers false the clone fails with `eModuleFailed`, even if a reactor had
        // refused before with another status.
        return noneThrew ? refusal : Acad::eModuleFailed;
    }

    Acad::ErrorStatus translateAll() {
        for (std::size_t index = first_; index < mapping_.size(); ++index) {
            AcDbObject* clone = ObjectTable::peek(mapping_[index].value());
            // Only clones are rewritten. An object that the destination had before must keep its
            // references as they are.
            if (!clone || !mapping_[index].isCloned()) {
                continue;
            }
            if (const Acad::ErrorStatus status = translateReferences(*clone, mapping_);
                status != Acad::eOk) {
                return status;
            }
        }
        return Acad::eOk;
    }

    AcDbDatabase& source_;
    AcDbDatabase& destination_;
    AcDbIdMapping& mapping_;
    std::size_t first_;  ///< Pairs before this one are the caller's.
};

}  // namespace

Acad::ErrorStatus AcDbDatabase::deepCloneObjects(const AcDbObjectIdArray& ids, AcDbObjectId owner,
                                                 AcDbIdMapping& mapping) {
    // The owner alone decides which drawing is the destination, so it has to be valid before its
    // database is dereferenced.
    if (!owner.isValid() || owner.isErased()) {
        return Acad::eNoOwner;
    }
    AcDbDatabase& destination = *owner.database();
    // Checked before the mapping is touched and before any reactor is told, so a refusal here
    // needs no abort.
    if (const Acad::ErrorStatus status = destination.checkWritable(); status != Acad::eOk) {
        return status;
    }
    return DeepClone(*this, destination, mapping).run(ids, owner);
}
