/**
 * Holds the texts of the current release as plain data: three lists for each language, keyed by a
 * primary subtag such as "fr", and one date for all of them. The About page looks up the browser's
 * language and falls back on English, so the "en" entry has to stay. It reads the length of each
 * list and leaves out the empty ones, which is why a list without entries is written as [] and not
 * omitted. The keys are typed as plain strings, so the compiler notices neither a missing language
 * nor a line that was translated in one language alone.
 */
type Notes = Record<'features' | 'improvements' | 'bugs', string[]>

/**
 * Printed as it stands, without formatting, and so the same in every language. The version beside
 * it on the page comes from the configuration instead, so a release has to change the two in
 * different places.
 */
export const releaseDate = '2019-10-09'

/** Written anew for each release, with the same entries in the same order in every language. */
export const releaseNotes: Record<string, Notes> = {
  en: {
    features: [],
    improvements: [],
    bugs: [
      'The next user of a browser no longer inherits your organization.',
      'Reloading the customer application no longer loads for ever.',
      'Customers keep their own view after reloading a room.',
      'Logging out from the list of organizations leads to the sign-in screen.',
      'Signing in with an email address works in the widget.',
      'A damaged cookie of another application no longer blocks the sign-in.',
      'Leaving or hiding an organization room leads to the home page.',
      'The sidebar shows who is online.',
      'First names with special characters are shown as they are written.',
      'A second call in the same room rings.',
      'A poll that could not be sent is no longer lost.',
      'Links to help desk tickets are checked before they are shown.',
    ],
  },
  fr: {
    features: [],
    improvements: [],
    bugs: [
      'L’utilisateur suivant d’un navigateur n’hérite plus de votre organisation.',
      'Recharger l’application client ne provoque plus un chargement sans fin.',
      'Les clients gardent leur propre vue après le rechargement d’un salon.',
      'La déconnexion depuis la liste des organisations mène à l’écran de connexion.',
      'La connexion par adresse e-mail fonctionne dans le widget.',
      'Un cookie endommagé d’une autre application ne bloque plus la connexion.',
      'Quitter ou masquer un salon d’organisation mène à la page d’accueil.',
      'La barre latérale montre qui est en ligne.',
      'Les prénoms contenant des caractères spéciaux s’affichent tels quels.',
      'Un deuxième appel dans le même salon sonne.',
      'Un sondage qui n’a pas pu être envoyé n’est plus perdu.',
      'Les liens vers les tickets du help desk sont vérifiés avant d’être affichés.',
    ],
  },
  nl: {
    features: [],
    improvements: [],
    bugs: [
      'De volgende gebruiker van een browser neemt uw organisatie niet meer over.',
      'De klantenapplicatie blijft na het herladen niet meer eindeloos laden.',
      'Klanten behouden hun eigen weergave na het herladen van een kamer.',
      'Afmelden vanuit de lijst met organisaties leidt naar het aanmeldscherm.',
      'Aanmelden met een e-mailadres werkt in de widget.',
      'Een beschadigde cookie van een andere applicatie blokkeert het aanmelden niet meer.',
      'Een organisatiekamer verlaten of verbergen leidt naar de startpagina.',
      'De zijbalk toont wie online is.',
      'Voornamen met speciale tekens worden weergegeven zoals ze geschreven zijn.',
      'Een tweede oproep in dezelfde kamer gaat over.',
      'Een poll die niet verzonden kon worden, gaat niet meer verloren.',
      'Links naar helpdesktickets worden gecontroleerd voordat ze getoond worden.',
    ],
  },
}
