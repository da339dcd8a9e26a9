/**
 * Holds the presets for outgoing mail servers, each with its port and a help text, and turns a
 * stored id into one of their keys. `satisfies` checks the shape of each preset yet keeps the
 * literal keys, from which `IdDoProvedor` is derived.
 */
interface Provedor {
  nome: string
  servidor: string
  porta: number
  /** Onde se cria a senha que o sistema usa. */
  ajuda: string
}

/** Os servidores de saída que se preenchem sozinhos. */
export const PROVEDORES = {
  google: {
    nome: 'Gmail ou Google Workspace',
    servidor: 'smtp.gmail.com',
    porta: 465,
    ajuda:
      'A senha de todo dia não serve. Na Conta Google, em Segurança, ligue a verificação em duas etapas e crie uma senha de app.',
  },
  microsoft: {
    nome: 'Outlook ou Microsoft 365',
    servidor: 'smtp.office365.com',
    porta: 587,
    ajuda: 'Quem administra o Microsoft 365 precisa deixar esta caixa usar o SMTP autenticado.',
  },
  outro: {
    nome: 'Outro provedor',
    servidor: '',
    porta: 587,
    ajuda: 'O provedor diz qual é o servidor de saída (SMTP) e a porta: preencha os dois em "Avançado".',
  },
} satisfies Record<string, Provedor>
export type IdDoProvedor = keyof typeof PROVEDORES

/**
 * Undefined or unknown ids give 'outro'. `Object.hasOwn` leaves out inherited names, so 'toString'
 * is no provider.
 */
export const provedorDo = (id: string | undefined): IdDoProvedor =>
  id && Object.hasOwn(PROVEDORES, id) ? (id as IdDoProvedor) : 'outro'

export const SEM_SERVIDOR = 'Este provedor precisa do servidor de saída: abra "Avançado".'
