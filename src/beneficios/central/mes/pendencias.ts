/*
 * Classifies what is unresolved in each line and gathers the people under each kind of problem.
 * codigosDePendencia derives codes from the calculated line, and PENDENCIAS gives their texts and
 * their order on the panel. The codes are used twice: while the line is being built, to write its
 * notices, and later, to group the finished lines. Between the two the pendencias field changes
 * from empty to filled, which is what lets the second pass recognise notices that have no code of
 * their own.
 */
import { compararTexto } from '@/data/texto/basico'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import type { Beneficio, CompraDoMes } from '../../compraDeBeneficio'
import type { CompraDaPessoaNoMes } from '../../pedidos/tipos'

export interface LinhaDaCentral extends CompraDaPessoaNoMes {
  compra: CompraDoMes
  /**
   * Texts ready to show: the titles of the codes first, then the calculation's notices, without
   * repeats.
   */
  pendencias: string[]
  temRota: boolean
  /** O posto pede um perfil que não é o da pessoa. */
  outroPerfilNoPosto?: boolean
  trechos: string[]
  origem: string
  /** O vale-alimentação que acompanha a linha do vale-refeição. */
  va: { carregarCentavos: number } | null
}

/** Na ordem do painel: primeiro o que zera o valor. */
export const PENDENCIAS = {
  'sem-perfil': ['Sem convenção e sem perfil', 'Não há de onde tirar o valor do dia: ele sai zero.'],
  'posto-sem-local': ['Posto sem município', 'Sem o município do posto não se sabe que convenção vale.'],
  'sem-categoria': ['Cargo sem categoria', 'Ligue o cargo à categoria em Convenções do benefício.'],
  'convencao-ambigua': ['Mais de uma convenção', 'Escolha no posto qual delas vale.'],
  'sem-convencao': ['Sem convenção em vigor', 'O valor está saindo do perfil de benefício.'],
  'perfil-do-posto': ['Perfil diferente do posto', 'O posto pede outro perfil. Se foi de propósito, deixe como está.'],
  'sem-escala': ['Sem escala no mês', 'Os dias são uma estimativa: lote a pessoa num posto.'],
  'rota-a-aprovar': ['Rota nova a aprovar', 'Até a aprovação, vale o que a ficha já tinha.'],
  'endereco-mudou': ['Rota desatualizada', 'A casa ou o posto mudou depois que esta rota foi traçada. Trace de novo.'],
  'tarifa-a-preencher': ['Rota sem tarifa', 'Preencha a tarifa dos trechos em Parâmetros DP.'],
  'sem-rota': ['Sem rota traçada', 'O valor vem do perfil, se houver um.'],
  cartao: ['Valor sem cartão', 'Não se sabe em que cartão carregar: essa parte fica fora do pedido.'],
  outras: ['Outros avisos', 'Veja o aviso de cada pessoa.'],
} as const satisfies Record<string, readonly [titulo: string, explicacao: string]>

export type CodigoDePendencia = keyof typeof PENDENCIAS

/**
 * Only the reasons that have a more precise code than "sem-convencao". A reason absent from here
 * falls through to the general test in codigosDePendencia.
 */
const DA_CONVENCAO: Partial<Record<CompraDoMes['politica']['resolucao']['motivo'], CodigoDePendencia>> = {
  'sem-local': 'posto-sem-local',
  'sem-categoria': 'sem-categoria',
  ambigua: 'convencao-ambigua',
}

/**
 * Codes dropped for someone who works out of the user's view. The route, card and profile-mismatch
 * codes stay.
 */
const PELO_POSTO: ReadonlySet<CodigoDePendencia> = new Set([
  'posto-sem-local',
  'sem-categoria',
  'convencao-ambigua',
  'sem-convencao',
  'sem-escala',
  'sem-perfil',
])

/** Quem só vê alguns postos não tem o que corrigir em quem trabalha nos outros: lotá-lo num seu dar-lhe-ia dois. */
export const trabalhaForaDaVista = ({ posto }: Pick<LinhaDaCentral, 'posto'>): boolean =>
  !posto && !veOndeTodosTrabalham()

/**
 * Several codes can come out for one line. Someone on VT with a proposed route and a value without
 * a card gets both "rota-a-aprovar" and "cartao". The first entry gives at most one code about the
 * convention, the precise one winning over the general.
 */
export function codigosDePendencia(linha: LinhaDaCentral, beneficio: Beneficio): CodigoDePendencia[] {
  const { compra, func, recuo, temRota } = linha
  const { motivo } = compra.politica.resolucao
  const vt = beneficio === 'VT'
  // "sem-convencao" requires a profile to have stepped in, and "sem-perfil" requires that there be
  // none, so the two exclude each other. A VT line with a route is spared "sem-perfil", because
  // its value can come from the fares; without a fare it gets "tarifa-a-preencher" instead.
  const achados = (
    [
      DA_CONVENCAO[motivo] ?? (recuo && !!compra.perfil && motivo !== 'ok' && 'sem-convencao'),
      !!linha.outroPerfilNoPosto && 'perfil-do-posto',
      compra.dias.origem !== 'escala' && 'sem-escala',
      vt && temRota && compra.vt.origemValor !== 'rota' && 'tarifa-a-preencher',
      vt && !temRota && 'sem-rota',
      vt && !!func.valeTransporte?.rotaProposta && 'rota-a-aprovar',
      vt && !!func.valeTransporte?.rotaDesatualizada && 'endereco-mudou',
      vt && !!linha.semCartao?.valorCentavos && 'cartao',
      recuo && !compra.perfil && !(vt && temRota) && 'sem-perfil',
    ] as const
  ).filter(codigo => codigo !== false)
  const codigos = trabalhaForaDaVista(linha) ? achados.filter(codigo => !PELO_POSTO.has(codigo)) : achados
  // "outras" stands in only when there are notices and no code explains them, so that such a
  // person still appears on the panel. It does not accompany another code.
  return codigos.length || !linha.pendencias.length ? codigos : ['outras']
}

export interface GrupoDePendencia {
  codigo: CodigoDePendencia
  titulo: string
  explicacao: string
  /**
   * detalhe is filled for "outras" alone, whose general explanation does not say what the notice
   * is.
   */
  pessoas: { id: string; nome: string; detalhe?: string }[]
  /**
   * Filled for "posto-sem-local" alone, where the thing to correct is the post and not the person.
   */
  postos: { id: string; nome: string }[]
}

/**
 * Spreads into a new array before sorting, which leaves the input in its order and also accepts
 * the values of a Map.
 */
const porNome = <T extends { nome: string }>(itens: Iterable<T>) =>
  [...itens].sort((a, b) => compararTexto(a.nome, b.nome))

/**
 * A person with two codes appears in two groups, so adding up the groups can exceed the number of
 * people. Codes that nobody has produce no group.
 */
export function agruparPendencias(linhas: readonly LinhaDaCentral[], beneficio: Beneficio): GrupoDePendencia[] {
  const comCodigos = linhas.map(linha => ({ linha, codigos: codigosDePendencia(linha, beneficio) }))
  // Object.keys follows the order in which PENDENCIAS is written, so moving an entry there moves
  // its group on the panel.
  return (Object.keys(PENDENCIAS) as CodigoDePendencia[]).flatMap(codigo => {
    const dele = comCodigos.flatMap(({ linha, codigos }) => (codigos.includes(codigo) ? [linha] : []))
    if (!dele.length) return []
    const [titulo, explicacao] = PENDENCIAS[codigo]
    const pessoas = dele.map(({ func: { id, nome }, pendencias }) =>
      codigo === 'outras' ? { id, nome, detalhe: pendencias.join(' · ') } : { id, nome },
    )
    const postos = codigo === 'posto-sem-local' ? dele.flatMap(({ posto }) => posto ?? []) : []
    // Ten people at the same post would list it ten times; keyed by id, it appears once. Two posts
    // with equal names but different ids both remain.
    const distintos = new Map(postos.map(({ id, nome }) => [id, { id, nome }]))
    return { codigo, titulo, explicacao, pessoas: porNome(pessoas), postos: porNome(distintos.values()) }
  })
}
