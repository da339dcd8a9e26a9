/*
 * Holds the default wording of the pages opened by link and the default event roles, and lays the
 * environment's own choices over them. Both resolvers accept a missing config and skip values that
 * are blank or not text, so the caller gets a string for each key and at least one role.
 * Placeholders in double braces are left in the text; nothing here fills them in.
 */
import type { EventosConfig } from '../tipos'

export interface TextoDoLink {
  /** De que página é. */
  pagina: 'cadastro' | 'atualizacao' | 'convite'
  rotulo: string
  ajuda: string
  /**
   * Absent on the titles; the longer texts ask for 2 to 4.
   */
  linhas?: number
  /**
   * The names a text may put between double braces. A default need not use them all:
   * linkCadastroFim lists nome and empresa but uses only nome.
   */
  lugares: readonly string[]
  padrao: string
}

/** O que as páginas abertas por link dizem; o ambiente troca cada texto em "Cargos & Mensagens". */
export const TEXTOS_DOS_LINKS = {
  linkCadastroTitulo: {
    pagina: 'cadastro',
    rotulo: 'Título do cadastro',
    ajuda: 'No alto da página, ao lado da marca.',
    lugares: ['empresa'],
    padrao: 'Trabalhe nos nossos eventos',
  },
  linkCadastroAbertura: {
    pagina: 'cadastro',
    rotulo: 'Abertura do cadastro',
    ajuda: 'Explica o que a pessoa vai precisar ter à mão.',
    linhas: 3,
    lugares: ['empresa'],
    padrao: 'Preencha os seus dados e tire uma foto do rosto. Leva uns três minutos. Tenha à mão o CPF e a chave PIX.',
  },
  linkCadastroConsentimento: {
    pagina: 'cadastro',
    rotulo: 'Aceite do uso dos dados',
    ajuda: 'A pessoa marca que leu e concorda antes de enviar.',
    linhas: 4,
    lugares: ['empresa'],
    padrao:
      'Autorizo {{empresa}} a usar os meus dados e a imagem do meu rosto para me convidar para trabalhos, confirmar a minha presença e me pagar. Posso pedir a exclusão quando quiser.',
  },
  linkCadastroFim: {
    pagina: 'cadastro',
    rotulo: 'Depois do cadastro',
    ajuda: 'Aparece quando tudo foi guardado.',
    linhas: 3,
    lugares: ['nome', 'empresa'],
    padrao: 'Pronto, {{nome}}! O seu cadastro está feito. Os convites de trabalho chegam pelo WhatsApp.',
  },
  linkAtualizacaoTitulo: {
    pagina: 'atualizacao',
    rotulo: 'Título da atualização',
    ajuda: 'No alto da página de quem já tem cadastro.',
    lugares: ['empresa'],
    padrao: 'Atualize o seu cadastro',
  },
  linkAtualizacaoAbertura: {
    pagina: 'atualizacao',
    rotulo: 'Abertura da atualização',
    ajuda: 'Explica que o rosto é conferido antes.',
    linhas: 3,
    lugares: ['empresa'],
    padrao: 'Digite o seu CPF e confirme o rosto. Depois, corrija o que mudou.',
  },
  linkAtualizacaoFim: {
    pagina: 'atualizacao',
    rotulo: 'Depois da atualização',
    ajuda: 'Aparece quando tudo foi guardado.',
    linhas: 3,
    lugares: ['nome'],
    padrao: 'Tudo certo, {{nome}}. Os seus dados foram atualizados.',
  },
  linkConviteTitulo: {
    pagina: 'convite',
    rotulo: 'Título do convite',
    ajuda: 'No alto da página em que a pessoa responde.',
    lugares: ['empresa'],
    padrao: 'Convite de trabalho',
  },
  linkConviteAbertura: {
    pagina: 'convite',
    rotulo: 'Abertura do convite',
    ajuda: 'Antes da foto que identifica a pessoa.',
    linhas: 2,
    lugares: ['empresa'],
    padrao: 'Confirme o seu rosto para responder. A foto não fica guardada.',
  },
  linkConviteConfirmado: {
    pagina: 'convite',
    rotulo: 'Depois de confirmar',
    ajuda: 'Para quem disse que vai.',
    linhas: 2,
    lugares: ['nome'],
    padrao: 'Presença confirmada, {{nome}}! Leve documento com foto e chegue na hora marcada.',
  },
  linkConviteDisponivel: {
    pagina: 'convite',
    rotulo: 'Depois de se oferecer',
    ajuda: 'Para quem disse que pode, e espera ser escolhido.',
    linhas: 2,
    lugares: ['nome'],
    padrao: 'Anotado, {{nome}}! Você está na lista. A coordenação avisa se você for escalado.',
  },
  linkConviteRecusado: {
    pagina: 'convite',
    rotulo: 'Depois de recusar',
    ajuda: 'Para quem não vai.',
    linhas: 2,
    lugares: ['nome'],
    padrao: 'Tudo bem, {{nome}}. Obrigado por avisar — fica para a próxima.',
  },
} satisfies Record<string, TextoDoLink>

/**
 * Each key is also the field name looked up in the config, so renaming one makes a text stored
 * under the old name fall back to the default.
 */
export type ChaveDoTexto = keyof typeof TEXTOS_DOS_LINKS

/**
 * The open index lets a text be looked up by its key; being unknown, the value must be checked
 * before use.
 */
type Config = (EventosConfig & { readonly [campo: string]: unknown }) | null | undefined

/**
 * Object.fromEntries loses the key names. The cast holds because each entry of the table yields
 * exactly one pair under its own key.
 */
export const textosDosEventos = (config: Config): Record<ChaveDoTexto, string> =>
  Object.fromEntries(
    Object.entries(TEXTOS_DOS_LINKS).map(([chave, { padrao }]) => {
      const doAmbiente = config?.[chave]
      // Blanks count as no choice, but a real text is kept untrimmed: '  ' gives the default,
      // while ' Oi ' stays ' Oi '.
      return [chave, typeof doAmbiente === 'string' && doAmbiente.trim() ? doAmbiente : padrao]
    }),
  ) as Record<ChaveDoTexto, string>

/** Quem tem esta função precisa da CNV e da reciclagem em dia. */
export const VIGILANTE = 'Vigilante'

const FUNCOES_PADRAO: readonly string[] = [
  VIGILANTE,
  'Segurança',
  'Orientador',
  'Recepcionista',
  'Bombeiro civil',
  'Brigadista',
  'Limpeza',
  'Coordenador',
]

export function funcoesDosEventos(config: Pick<EventosConfig, 'funcoes'> | null | undefined): string[] {
  // The environment's list replaces the defaults instead of adding to them, so it may lack
  // VIGILANTE. From ['Garçom', '', 3] only 'Garçom' is left.
  const doAmbiente = Array.isArray(config?.funcoes) ? config.funcoes.filter(f => typeof f === 'string' && f.trim()) : []
  // Hands out a copy, so a caller that sorts or changes its list does not alter the shared
  // defaults.
  return doAmbiente.length ? doAmbiente : [...FUNCOES_PADRAO]
}
