/*
 * Ties each text for the user to a number and an English wording. The constants hold just the
 * number and a pointer to a literal; the lookup happens in `text()`, which makes a new string on
 * each call. Some texts are formats, and whoever formats one must pass arguments that match its
 * `%s` and `%d` in number, order and type, which a translation has to keep as well.
 */
#pragma once

#include "platform/libraries/util/strings.h"
#include "platform/libraries/util/texts.h"

/// A text for the user: its id in the language files, and what stands where a language lacks it.
struct LanguageText {
    // Links the text to its translations. The braces of the constants below fill the members in
    // this order, the number first and the English second.
    int id;
    const char16_t* english;  ///< Empty for a text that has its words in "texts.1512".

    /// In the user's language.
    ustr text() const { return Qlg::text(id, english); }
};

/// The texts that the main module words itself, and those of "texts.1512" that several of its files
/// use, by rising id: `TextId::kLayerUnusable.text()`.
namespace TextId {

/// For errors that only the language files have words for.
inline constexpr const char16_t* kUndescribedError = u"Unknown error - no description available.";

// Has no English here, so its words must come from "texts.1512".
inline constexpr LanguageText kCleaningCover{5824, u""};
inline constexpr LanguageText kConnectionSize{6216, u"Connection size"};
inline constexpr LanguageText kNodeId{6224, u"#Connection node ID"};
inline constexpr LanguageText kTopOfPart{6254, u"Top of part"};
inline constexpr LanguageText kCentreOfPart{6256, u"Center of part"};
inline constexpr LanguageText kBottomOfPart{6258, u"Bottom of part"};
// Two headings in one text with a bar between them. A translation needs both halves and the bar.
inline constexpr LanguageText kPropertyColumns{6906, u"Property|Value"};
// The colon and the blank after it belong to the text; `text()` adds neither.
inline constexpr LanguageText kNewPosition{8214, u"New position: "};
inline constexpr LanguageText kCannotChangeObject{8802, u""};
inline constexpr LanguageText kCannotOpenAccessoryHost{
    8804, u"The part that carries an accessory cannot be opened."};
inline constexpr LanguageText kCommandRunning{8932, u"Can't re-enter Korvex command!"};
// A bare phrase with no placeholder for what failed to open, whereas the next text is a whole
// sentence about a drawing.
inline constexpr LanguageText kCannotOpen{9094, u"Cannot open"};
inline constexpr LanguageText kDrawingUnreadable{9095,
                                                 u"Drawing does not exist or cannot be opened."};
inline constexpr LanguageText kOldFormatConversion{13080,
                                                   u"Automatic conversion to Talox2D format..."};
// Shown by `showLayerLockedMessage`. One wording covers the three states that `isLayerEditable`
// refuses, so the user is not told which of them applies.
inline constexpr LanguageText kLayerUnusable{13776,
                                             u"Layer is off/frozen/locked. Unable to continue."};
// One of a pair: this is for a drawing from a newer release, the next for one from an older. The
// line breaks are part of both texts.
inline constexpr LanguageText kSavedByNewerRelease{
    13800,
    u"Warning:\r\nThe drawing is saved\r\nby newer Korvex version\r\nYou may lose information"};
inline constexpr LanguageText kSavedByOlderRelease{
    13808,
    u"Warning:\r\nThe drawing is saved\r\nby older Korvex version\r\nPlease read updateinfo"};
inline constexpr LanguageText kOpenEnd{20003, u""};
inline constexpr LanguageText kCircular{20051, u"Circular"};
inline constexpr LanguageText kRectangular{20052, u"Rectangular"};
// This and the next two tell apart the stages at which a part's function can be missing: none is
// defined, its module is not loaded, or the module lacks it. `kCustomFunctionFailed` is for a
// failure that comes with a reason.
inline constexpr LanguageText kNoCustomFunction{20512, u"No function defined for this part"};
inline constexpr LanguageText kModuleNotLoaded{20513, u"Required module not loaded"};
inline constexpr LanguageText kFunctionNotFound{20514, u"Required function not found in module"};
// Has to be read before the drawing is saved, since by its own words older releases cannot read
// the drawing afterwards.
inline constexpr LanguageText kDrawingWillBeConverted{
    20545,
    u"Warning:\r\nDrawing will be converted to new format.\r\nbOlder Korvex releases cannot read "
    u"drawing after saving\r\nPlease read updateinfo"};
// Says what is under way, not that it is done. The other conversion texts that end in dots are
// worded likewise.
inline constexpr LanguageText kProjectConversion{24002, u"Project conversion to 2005.4 format..."};
inline constexpr LanguageText kGrilleConversion{24003, u"Grille conversion to 2005.4 format..."};
inline constexpr LanguageText kDataRecordConversion{
    24004, u"Conversion from DataObject to DataObject2..."};
// Asks for consent, because the drawing on offer is not one that was found by the mark.
inline constexpr LanguageText kUseThisDrawingQuestion{
    24010, u"The drawing with the section's mark was not found. Use this drawing?"};
inline constexpr LanguageText kDrawingInOldFormat{
    24011, u"Drawing is in old format, please open & save it first."};
inline constexpr LanguageText kHideModelConversion{24012, u"##Conversion of hide models..."};
inline constexpr LanguageText kLineStyleConversion{24051,
                                                   u"##Conversion of line types and colors..."};
inline constexpr LanguageText kInsulationStyleConversion{
    24073, u"##Conversion of insulation line types and colors..."};
inline constexpr LanguageText kColourConversion{24089, u"##Conversion of colors..."};
inline constexpr LanguageText kInsulationNotChanged{26113,
                                                    u"Failed to change the insulation series."};
inline constexpr LanguageText kSizeNotChanged{26114, u"Failed to change the duct size / series."};
inline constexpr LanguageText kIndexNotUpdated{26116, u"Couldn't update the running index!"};
inline constexpr LanguageText kConnectorCannotBeMoved{
    26200, u"#Moving this type of connector is not supported"};
// The floor coordinates x, y and z have adjoining ids, 26240 to 26242.
inline constexpr LanguageText kFloorX{26240, u"#x (floor)"};
inline constexpr LanguageText kFloorY{26241, u"#y (floor)"};
inline constexpr LanguageText kFloorZ{26242, u"#z (floor)"};
inline constexpr LanguageText kSystem{26243, u"#System"};
inline constexpr LanguageText kNodeDirection{26244, u"#Direction"};
inline constexpr LanguageText kDestinationDrawing{26245, u"#Destination drawing"};
inline constexpr LanguageText kNoFlowNodes{26248, u"#No exportable flownodes in current drawing"};
inline constexpr LanguageText kPipeTooShort{30200, u""};
// Takes one integer, the number of collisions. It brings its own line breaks, before and after, as
// `printMessage` adds none.
inline constexpr LanguageText kCollisionsFound{30221, u"\n%d collisions found\n"};
inline constexpr LanguageText kStretchError{30454, u"Strech error"};
inline constexpr LanguageText kCollecting{30800, u""};
inline constexpr LanguageText kMakingSection{30801, u""};
inline constexpr LanguageText kOverridesReset{32000,
                                              u"Colours and linetypes follow the project again."};
// Ends with a line break but does not begin with one, so it goes on from wherever the command line
// stands.
inline constexpr LanguageText kInvalidViewDirection{32204,
                                                    u"Invalid view direction, aborting...\n"};
inline constexpr LanguageText kViewportPreferences{35502, u"Viewport preferences"};
inline constexpr LanguageText kNoViewportSelected{
    35682, u"Viewport is not selected. Select viewport first."};
// Belongs with `kUnhideKeywords`: C and A are the answers, and <C> marks the default. A
// translation that changes the letters here must change them there too.
inline constexpr LanguageText kUnhideQuestion{
    35706, u"Do unhide for Current viewport/All viewports? <C>:"};
// Keywords parted by a blank, the form that AutoCAD's `initget` takes. The capitals are the
// letters that the user may type.
inline constexpr LanguageText kUnhideKeywords{35708, u"C A"};
// Several refusals from here on say "would have": they describe the result that was prevented, not
// the state of the drawing.
inline constexpr LanguageText kTooCloseToWrongEnd{
    35868, u"Part would have moved too close to wrong end of duct/pipe"};
inline constexpr LanguageText kCommandAborted{35875, u"Command aborted"};
inline constexpr LanguageText kObjectsInsideEachOther{35876,
                                                      u"Objects would have been inside eachother"};
inline constexpr LanguageText kRunTurnedOrTooShort{
    35877, u"Duct/pipe would have turned around or become too short"};
inline constexpr LanguageText kUnidentifiedPart{35878, u"Unidentified part at end of duct"};
inline constexpr LanguageText kRunOfBoxRotated{35879, u"Duct of box would have rotated"};
inline constexpr LanguageText kRunOfFlowNodeRotated{35880, u"Duct of flownode would have rotated"};
inline constexpr LanguageText kConnectorNotRedimensioned{35881,
                                                         u"Connector could not be redimensioned"};
inline constexpr LanguageText kConnectorTypeUndefined{
    35882, u"Connector's new type would have been undefined"};
inline constexpr LanguageText kBranchTooShortOrLong{
    35883, u"N-branch would have become too short or long"};
inline constexpr LanguageText kBoxNotRedimensioned{35884, u"Box could not be redimensioned"};
inline constexpr LanguageText kSectionReferencePoint{36060, u"Specify section reference point: "};
inline constexpr LanguageText kSaveAsDefaultsQuestion{
    36065, u"Do you really want to save as default preferences?"};
inline constexpr LanguageText kRoomInfo{36090, u"Room info"};
// Gives the reason along with the refusal: a viewport that follows the main one takes its settings
// from there, so that is where to make the change.
inline constexpr LanguageText kCannotHideInFollower{
    36163,
    u"Hide or reset hide is not possible in current viewport because it is set to follow settings "
    u"of main viewport."};
inline constexpr LanguageText kNoMainViewport{
    36164, u"Main viewport is not selected. Please, select main viewport."};
inline constexpr LanguageText kWrongRadiatorConnections{37500,
                                                        u"There are wrong radiator connections"};
inline constexpr LanguageText kDeviceMirroredWrongly{37528,
                                                     u"A device might be mirrored in wrong way."};
// The four states of a request have ids two apart, 39352 to 39358, so an id is not the first one
// plus the index of the state.
inline constexpr LanguageText kStatusNotSet{39352, u"Not set"};
inline constexpr LanguageText kStatusAccepted{39354, u"Accepted as requested"};
inline constexpr LanguageText kStatusAcceptedButChanged{39356, u"Accepted, but changed"};
inline constexpr LanguageText kStatusNotAccepted{39358, u"Not accepted"};
// XLOADCTL governs how AutoCAD loads xrefs on demand: 0 turns that off, 1 keeps the file open and
// locked, and 2 works on a copy. The text ends in a colon, so the names of the xrefs must follow
// it.
inline constexpr LanguageText kXrefsNeedReload{
    42030,
    u"NOTE! Some xrefs are attached when XLOADCTL system variable value was 1 or 2. Thus the "
    u"changes in the drawing are not visible until the drawing is reopened or those xrefs are "
    u"detached and attached again with XLOADCTL value being 0. Following Korvex xrefs have this "
    u"problem:"};
// Ends in a colon and has no placeholder, so the directory has to be added after it.
inline constexpr LanguageText kProjectFilesRestored{
    45005, u"Project files have been restored and copied to the following directory:"};
// Yes means that the files are replaced. The later questions about project files ask the opposite.
inline constexpr LanguageText kOverwriteProjectFiles{
    45006, u"Would you like to overwrite existing project files in the directory below?"};
// The English tells nothing about the failure. The constants that share it can be told apart by
// the user only where the language files have words for their ids.
inline constexpr LanguageText kNoBackup{45007, kUndescribedError};
inline constexpr LanguageText kProjectFileUnnamed{45010, kUndescribedError};
inline constexpr LanguageText kCannotStoreBackup{45015, kUndescribedError};
inline constexpr LanguageText kCannotPackProject{45016, kUndescribedError};
inline constexpr LanguageText kCannotUnpackProject{45017, kUndescribedError};

// New texts are numbered from here on: 460xx tell of edits, 461xx of projects, 462xx of pictures
// and lists.
inline constexpr LanguageText kPartsAsTheyWere{
    46000,
    u"Korvex's parts are as they were; %s stands for everything else, also for voids. "
    u"If there is nothing else, U takes back the command before."};
// Only points to ZIRNWRN; the reasons themselves are not in the text.
inline constexpr LanguageText kWarningsTellWhy{46001, u"ZIRNWRN tells why."};
// An asterisk before the name makes AutoCAD's INSERT place the separate objects of the file
// instead of one block reference.
inline constexpr LanguageText kCopiesTakenBack{
    46002, u"The copies of Korvex objects were taken back. INSERT *file repeats a piece."};
// In AutoCAD, OOPS restores what was erased last without undoing later commands, while U reverses
// the last command as a whole.
inline constexpr LanguageText kOopsBringsNothingBack{46003,
                                                     u"OOPS brings no Korvex object back. U does."};
// Differs from `kPartsAsTheyWere` in the voids: there the `%s` stands for them too, here they are
// as they were along with the parts. Both take one argument.
inline constexpr LanguageText kPartsAndVoidsAsTheyWere{
    46004,
    u"Korvex's parts and voids are as they were; %s stands for everything else. "
    u"If there is nothing else, U takes back the command before."};
// As in several refusals below, what follows the colon is the remedy. Keep it when rewording,
// since the reason alone does not tell the user how to go on.
inline constexpr LanguageText kFittingNeedsNeighbours{
    46010, u"This fitting keeps its shape: select all its neighbours too"};
inline constexpr LanguageText kNoRunBetweenParts{
    46011, u"Parts that touch without a duct/pipe between them do not move"};
// One refusal for the collar, the duct or pipe that it sits on, and its branch.
inline constexpr LanguageText kCollarDoesNotMove{
    46012, u"A collar does not move, nor do the duct/pipe that carries it and its branch"};
// Here some part of the package is not selected or lies on a locked layer. In the next text it is
// the main part that is not selected.
inline constexpr LanguageText kPackageStaysTogether{
    46013, u"The package stays together: select all its parts, and unlock their layers"};
inline constexpr LanguageText kPackageFollowsMainPart{
    46014, u"The package follows its main part: select that too"};
inline constexpr LanguageText kNetworkTurnsAsAWhole{
    46015, u"A network turns as a whole: select all that is connected"};
// Asks for more than `kBendTwisted` does: the part and its duct or pipe as well as the branch
// behind them.
inline constexpr LanguageText kRunTurnedAtPart{
    46016, u"Duct/pipe would have turned at this part: select both, and the branch behind them"};
inline constexpr LanguageText kOffItsRun{
    46017, u"Part would have come off its duct/pipe: select that too"};
inline constexpr LanguageText kBendTwisted{
    46018, u"Bend would have been twisted: select the branch behind it too"};
inline constexpr LanguageText kNoRightAngleAtValve{
    46019, u"An angle valve needs its pipes at a right angle"};
inline constexpr LanguageText kGrilleLeavesRun{46020, u"A grille would have left its duct"};
// The counterpart of `kOffItsRun`: there a part would lose its duct or pipe, here a duct or pipe
// would miss its neighbour.
inline constexpr LanguageText kRunLeavesNeighbour{
    46021, u"Duct/pipe would not have reached its neighbour: select that too"};
inline constexpr LanguageText kCollarLeavesRun{
    46022, u"A collar would have come off its duct/pipe, or its branch would have turned"};
inline constexpr LanguageText kSectionPartMirrored{46023, u"A section's parts cannot be mirrored"};
inline constexpr LanguageText kNoProjectForDrawing{
    46024, u"The drawing belongs to no open project. ZIRNUNZIPPROJECT may bring it back"};
// Has the same English as the failures from 45007 on, but an id of its own, so it can be
// translated apart from them.
inline constexpr LanguageText kUnknownError{46025, kUndescribedError};
// Can name a remedy, to raise the duct or pipe, because the part lies on its line.
// `kPartDoesNotRise` has none to offer.
inline constexpr LanguageText kPartStaysOnItsRun{
    46026, u"The part stays on the line of its duct/pipe: raise that instead"};
inline constexpr LanguageText kPartDoesNotRise{
    46027, u"This part does not move to another height by itself"};
inline constexpr LanguageText kGripMirrorTakesNetworks{46028,
                                                       u"GRIP_MIRROR mirrors whole networks."};
inline constexpr LanguageText kDrawingStaysConnected{
    46100, u"The project cannot be changed, so the drawing stays connected."};
// A new backup would replace the older files by damaged ones, so the text says that the old one
// stays.
inline constexpr LanguageText kOldBackupKept{
    46101, u"The project's files are damaged. The drawing keeps its old backup of them."};
inline constexpr LanguageText kPreferencesNeedProject{
    46102, u"These preferences need a project. Only that for external references does without."};
// Takes one argument, the project, which ends the text without a full stop.
inline constexpr LanguageText kProjectOfNewName{
    46103, u"Under this name the drawing belongs to the project %s"};
// Sends the user to the log for the place of the damage, which the text itself does not hold.
inline constexpr LanguageText kProjectIsDamaged{
    46110, u"The project's files are damaged: mend the line that the log names"};
// Yes means that the files in the directory stay, the reverse of `kOverwriteProjectFiles`. Code
// that exchanges the two questions must turn its handling of the answer round as well.
inline constexpr LanguageText kKeepProjectFiles{
    46130,
    u"The project files in the directory below are not older than those in the drawing. Would you "
    u"like to leave them as they are?"};
// As `kKeepProjectFiles`, but yes also connects the drawing to the project in the directory.
inline constexpr LanguageText kConnectToNewerProject{
    46131,
    u"The project files in the directory below are not older than those in the drawing. Would you "
    u"like to leave them, and connect the drawing to their project?"};
// Takes two texts, first the date for the directory and then that for the drawing. Both are `%s`,
// so dates have to be made into texts beforehand.
inline constexpr LanguageText kDatesOfProjectFiles{
    46132, u"Files in the directory: %s\nFiles in the drawing: %s"};
// Reports what `kKeepProjectFiles` asks about; the next text does so for the question that also
// connects the drawing. Both end in a colon, with the directory to follow.
inline constexpr LanguageText kProjectFilesKept{
    46133, u"The project files in the following directory have been left as they are:"};
inline constexpr LanguageText kConnectedToNewerProject{
    46134,
    u"The drawing has been connected to the project in the following directory, whose files have "
    u"been left as they are:"};
// "Those" are project files, so this makes sense only beside a text that has spoken of them and
// their directory.
inline constexpr LanguageText kNotThatProject{
    46135, u"Those in the directory are damaged, or another project's."};
inline constexpr LanguageText kOnlySliceIsVisible{
    46140, u"Only a slice of the drawing is visible, in references too. ZIRNUCLR shows all."};
inline constexpr LanguageText kBlockNestsTooMuch{46200,
                                                 u"A block nests too much to be taken in full."};
// ZIRNEXPS is for parts and ZIRNEXP for sections. Either has to run before DXFOUT, which writes
// the drawing as it stands at that moment.
inline constexpr LanguageText kExplodeBeforeExport{
    46201,
    u"To hand the parts on, make plain entities of them with ZIRNEXPS before DXFOUT, and of "
    u"sections with ZIRNEXP."};
// Not a failure: there was a volume, and nothing lay in it. `kSectionFailed` is for a section that
// could not be made.
inline constexpr LanguageText kSectionIsEmpty{46202, u"Nothing reaches into the section's volume."};
inline constexpr LanguageText kSectionFailed{46203, u"The section could not be made."};
// Three causes share this text, so it does not tell which of them applies.
inline constexpr LanguageText kMarkIsUnusable{
    46204, u"The mark is gone, its drawing is in use, or it bounds no volume of that kind."};
// The count stands at the end, so that one wording fits any number: "objects: 1." reads as well as
// "objects: 12."
inline constexpr LanguageText kLabelsWentWithObjects{46205,
                                                     u"Labels that went with their objects: %d."};
inline constexpr LanguageText kUpdatedFrom{46215, u"Updated from %s"};
inline constexpr LanguageText kEraseMarkOnSheet{
    46216,
    u"If this is a sheet, go back by U, erase the mark too and save: then the section shows %s"};
// Takes three texts in this order: the two that the slash parts, then the reason.
inline constexpr LanguageText kCustomFunctionFailed{46230, u"%s / %s failed: %s"};
// Like `kBlockNestsTooMuch` it tells of a result that is not complete, but it names the object
// through its `%s`.
inline constexpr LanguageText kReferenceNestsTooMuch{
    46231, u"Object %s nests too much to have its lines hidden in full."};
inline constexpr LanguageText kDescription{46240, u"Description"};

}  // namespace TextId
