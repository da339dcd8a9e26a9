/**
 * Holds the rules for the sets of public links, one set per type, as pure functions that read a
 * configuration and return a new set without saving it. A request passes through mudarLinks, which
 * checks reason and login, gets the step from passoDoPedido, appends the history and verifies that
 * no working link vanished. The lists decide whether a link works; the history only explains how
 * it got there. For display, linhasDosLinks joins the two into one row per token.
 */
export type TipoDeLink = 'cadastro' | 'atualizacao'

export const ROTULOS_DOS_LINKS: Readonly<Record<TipoDeLink, string>> = {
  cadastro: 'Link de cadastro',
  atualizacao: 'Link de atualização',
}

/**
 * What the history records, apart from what is requested in PedidoDoLink: one request can leave
 * two entries, and 'gerar' is recorded as 'criou' when no link was valid.
 */
export type AcaoDoLink = 'criou' | 'gerou' | 'revogou' | 'reativou' | 'tornouAtual'

export interface EntradaDoLink {
  acao: AcaoDoLink
  token: string
  em: string
  por: string
  porNome: string
  motivo: string
}

/** Um link distribuído não cai sozinho: o que deixa de ser o atual continua valendo até alguém o revogar. */
export interface ConjuntoDeLinks {
  /**
   * Empty when there is no current link, which can happen while outros still holds working ones.
   */
  atual: string
  outros: string[]
  revogados: string[]
  historico: EntradaDoLink[]
  ligado?: boolean
}

/** `config/eventos_links` */
export type LinksDosEventos = Partial<Record<TipoDeLink, ConjuntoDeLinks>>

/**
 * Creation fields are null when the history has no birth entry, and revocation fields are null
 * unless the link is revoked now.
 */
export interface LinhaDoLink {
  token: string
  situacao: 'atual' | 'vale' | 'revogado'
  criadoEm: string | null
  criadoPor: string | null
  motivo: string | null
  revogadoEm: string | null
  revogadoPor: string | null
  motivoDaRevogacao: string | null
  semHistorico: boolean
}

export type PedidoDoLink = {
  acao: 'criar' | 'gerar' | 'revogar' | 'reativar' | 'tornarAtual'
  motivo: string
  quem: { uid: string; nome: string }
  agora: string
  /** Sorteado por quem chama, para um link novo. */
  tokenNovo?: string
  /**
   * The existing link to act on; required for 'revogar', 'reativar' and 'tornarAtual', ignored
   * when creating.
   */
  token?: string
}

export type MudancaDosLinks = { ok: false; motivo: string } | { ok: true; aviso: string; mudanca: ConjuntoDeLinks }

const FORMATO_DO_TOKEN = /^[A-Za-z0-9]{24,64}$/
export const MOTIVO_MINIMO = 3

/**
 * These arrays are shared by every set that lacks its own, so build new lists instead of pushing
 * into them.
 */
const VAZIO: ConjuntoDeLinks = { atual: '', outros: [], revogados: [], historico: [] }

export const conjuntoDe = (config: LinksDosEventos | null | undefined, tipo: TipoDeLink): ConjuntoDeLinks => ({
  ...VAZIO,
  ...config?.[tipo],
})

/**
 * The filter drops the empty atual, so a set without a current link does not count a blank token
 * as valid.
 */
export const tokensQueValem = ({ atual, outros }: ConjuntoDeLinks): string[] => [atual, ...outros].filter(Boolean)

/** O que a trilha conta de um conjunto: quem tem um link entra por ele, e ela não se apaga. */
export const semOsTokens = (conjunto: ConjuntoDeLinks) => ({
  ligado: conjunto.ligado,
  valem: tokensQueValem(conjunto).length,
  revogados: conjunto.revogados.length,
  historico: conjunto.historico.length,
  motivo: conjunto.historico.at(-1)?.motivo,
})

export function linhasDosLinks(config: LinksDosEventos | null | undefined, tipo: TipoDeLink): LinhaDoLink[] {
  const conjunto = conjuntoDe(config, tipo)
  const { atual, outros, revogados, historico } = conjunto
  // A Set keeps the first position of each token, so the most recently touched links come first.
  // History A, B, A is reversed to A, B, A and gives rows A, B. Tokens with no history follow,
  // valid before revoked.
  const tokens = new Set([...historico.map(({ token }) => token).reverse(), ...tokensQueValem(conjunto), ...revogados])
  return [...tokens].map(token => {
    const dele = historico.filter(entrada => entrada.token === token)
    const nasceu = dele.find(({ acao }) => acao === 'criou' || acao === 'gerou')
    // Taken from the lists, not from the last history entry; a token found in neither atual nor
    // outros is shown as revoked.
    const situacao = token === atual ? 'atual' : outros.includes(token) ? 'vale' : 'revogado'
    // A link may be revoked, reactivated and revoked again; the last revocation is the one in
    // force.
    const revogado = situacao === 'revogado' ? dele.findLast(({ acao }) => acao === 'revogou') : undefined
    return {
      token,
      situacao,
      criadoEm: nasceu?.em ?? null,
      criadoPor: nasceu?.porNome ?? null,
      motivo: nasceu?.motivo ?? null,
      revogadoEm: revogado?.em ?? null,
      revogadoPor: revogado?.porNome ?? null,
      motivoDaRevogacao: revogado?.motivo ?? null,
      semHistorico: !nasceu,
    }
  })
}

type Passo = { aviso: string; acoes: AcaoDoLink[]; token: string } & Pick<
  ConjuntoDeLinks,
  'atual' | 'outros' | 'revogados'
>

/** O passo pedido, ou a frase que diz por que ele não cabe. */
function passoDoPedido(tipo: TipoDeLink, conjunto: ConjuntoDeLinks, pedido: PedidoDoLink): Passo | string {
  const { atual, outros, revogados } = conjunto
  const valem = tokensQueValem(conjunto)
  const { acao, token, tokenNovo = '' } = pedido
  if (acao === 'criar' || acao === 'gerar') {
    // An omitted tokenNovo becomes empty and fails here, before it could be stored as a link.
    if (!FORMATO_DO_TOKEN.test(tokenNovo)) return 'O sorteio do link falhou. Tente de novo.'
    // Revoked tokens count as taken too, otherwise a new link could bring a revoked address back
    // to life.
    if (valem.includes(tokenNovo) || revogados.includes(tokenNovo)) return 'O sorteio repetiu um link. Tente de novo.'
    if (acao === 'criar' && valem.length)
      return `Já existe ${ROTULOS_DOS_LINKS[tipo].toLowerCase()}. Para outro endereço, use "Gerar link novo": o que já circula continua valendo.`
    // With A current and B in outros, generating C gives C current and B, A in outros. An empty
    // atual may enter the list here; mudarLinks filters it out.
    return {
      token: tokenNovo,
      atual: tokenNovo,
      outros: [...outros, atual],
      revogados,
      acoes: [valem.length ? 'gerou' : 'criou'],
      aviso: atual ? 'Link novo gerado. O anterior continua valendo para quem já recebeu.' : 'Link criado.',
    }
  }
  if (!token) return 'Escolha o link na lista.'
  const sem = (lista: readonly string[]) => lista.filter(outro => outro !== token)
  if (acao === 'revogar') {
    if (!valem.includes(token)) return 'Este link já não vale. Nada a revogar.'
    // Revoking the current link promotes no other: atual stays empty until someone chooses or
    // generates one.
    const eraOAtual = token === atual
    return {
      token,
      atual: eraOAtual ? '' : atual,
      outros: sem(outros),
      revogados: [...revogados, token],
      acoes: ['revogou'],
      aviso: eraOAtual
        ? 'Link revogado. Não há mais um link atual: para distribuir de novo, gere um novo ou torne outro o atual.'
        : 'Link revogado. Quem tiver este endereço não consegue mais usá-lo.',
    }
  }
  if (acao === 'reativar') {
    if (!revogados.includes(token)) return 'Só se reativa um link revogado.'
    const base = { token, revogados: sem(revogados) }
    // With a current link in place, the reactivated one joins outros; without one it becomes
    // current, and both facts go to the history.
    return atual
      ? {
          ...base,
          atual,
          outros: [...outros, token],
          acoes: ['reativou'],
          aviso: 'Link reativado: quem tem este endereço volta a conseguir usar.',
        }
      : {
          ...base,
          atual: token,
          outros,
          acoes: ['reativou', 'tornouAtual'],
          aviso: 'Link reativado: ele volta a funcionar e é o atual.',
        }
  }
  // Only 'tornarAtual' reaches this point. The old current link moves to outros and goes on
  // working.
  if (token === atual) return 'Este já é o link atual.'
  if (!outros.includes(token)) return 'Só um link que ainda vale pode passar a ser o atual. Reative-o primeiro.'
  return {
    token,
    atual: token,
    outros: [...sem(outros), atual],
    revogados,
    acoes: ['tornouAtual'],
    aviso: 'Pronto: este passa a ser o link que você copia. O anterior continua valendo.',
  }
}

const semRepetir = (lista: readonly string[]) => [...new Set(lista.filter(Boolean))]

/**
 * Refusals return a sentence for the user instead of throwing, and the received configuration is
 * left untouched. The caller supplies the time and the new token, so the same input gives the same
 * result.
 */
export function mudarLinks(
  config: LinksDosEventos | null | undefined,
  tipo: TipoDeLink,
  pedido: PedidoDoLink,
): MudancaDosLinks {
  const recusar = (frase: string) => ({ ok: false as const, motivo: frase })
  // Trimmed before measuring, so spaces do not count towards the minimum; the trimmed text is what
  // the history keeps.
  const motivo = pedido.motivo.trim()
  if (motivo.length < MOTIVO_MINIMO) return recusar('Diga o motivo: ele fica no histórico do link.')
  if (!pedido.quem.uid) return recusar('Entre de novo no sistema: sem o seu login, o histórico não sabe quem fez.')
  const antes = conjuntoDe(config, tipo)
  const passo = passoDoPedido(tipo, antes, pedido)
  if (typeof passo === 'string') return recusar(passo)
  const entradas = passo.acoes.map(acao => ({
    acao,
    token: passo.token,
    em: pedido.agora,
    motivo,
    por: pedido.quem.uid,
    porNome: pedido.quem.nome || 'Sem nome',
  }))
  // Lists lose blanks and repeats, and the current token is taken out of outros so it holds one
  // place only. Creating or generating sets ligado to true; other actions keep it true only if it
  // already was.
  const mudanca: ConjuntoDeLinks = {
    atual: passo.atual,
    outros: semRepetir(passo.outros).filter(token => token !== passo.atual),
    revogados: semRepetir(passo.revogados),
    historico: [...antes.historico, ...entradas],
    ligado: pedido.acao === 'criar' || pedido.acao === 'gerar' || antes.ligado === true,
  }
  // Last guard of the main rule: each token valid before must end up valid or revoked. If A and B
  // worked and the result held only A, the change would be refused.
  const depois = new Set([...tokensQueValem(mudanca), ...mudanca.revogados])
  if (!tokensQueValem(antes).every(token => depois.has(token)))
    return recusar('Esta mudança derrubaria um link sem registrar. Nada foi gravado.')
  return { ok: true, aviso: passo.aviso, mudanca }
}
