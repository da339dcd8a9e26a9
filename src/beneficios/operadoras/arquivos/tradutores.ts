/*
 * Keeps the catalogue of ways an approved order can reach an operator, and answers questions about
 * them: which ones serve an order, whether they have been accepted, and what steps a person
 * follows on the portal. The catalogue is built once, when the module loads, from the operator
 * tables and spreadsheet layouts. An order first selects its translators; the chosen one then
 * supplies the pending points and the instructions. Acceptance marks are read from the operator
 * settings, not stored here.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj } from '@/data/texto/documento'
import type { Beneficio } from '../../compraDeBeneficio'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { SISTEMAS_DE_CARTAO } from '../../transporte/cartoes'
import { pendenciasDeHomologacao } from '../dadosDaEmpresa'
import { OPERADORAS_VR_VA } from '../fornecedoras'
import { OPERADORAS } from '../operadoras'
import { acharLayout, layoutsDeArquivo } from '../planilhas/layouts'
import type { DadosDaOperadora } from '../tipos'
import { PRODUTOS_DA_VR } from '../vr/produtos'
import { ehLeiauteProprio } from './gerarArquivoDaOperadora'

/** Um caminho do pedido aprovado até a operadora. */
export interface Tradutor {
  /**
   * Usually the layout id, but the Jaé entry uses 'apb-jae' over layout 'apb'. Use layout to write
   * the file and id to find the translator.
   */
  id: string
  nome: string
  canal: 'arquivo' | 'api' | 'planilha'
  layout: string
  fornecedora?: string
  beneficios?: readonly Beneficio[]
  sistemas?: readonly string[]
  /**
   * True for a provider that loads cards of other systems, so it is offered as an alternative and
   * not as the main route.
   */
  intermediaria?: boolean
  homologar: readonly string[]
  roteiro: readonly string[]
}

/**
 * Names in braces are filled by roteiroDoTradutor. Keep the words "suba o arquivo" in the upload
 * step: that function searches for them to place the product step.
 */
const ROTEIRO = [
  'Entre no portal da operadora com o acesso da {empresa} (CNPJ {cnpj}).',
  'Abra um pedido de {beneficio} e suba o arquivo {arquivo}.',
  'Confira no portal: {pessoas} pessoa(s), {total}. Se o número for outro, não confirme.',
  'Escolha o pagamento ({forma}) a tempo de o crédito cair até {credito}.',
  'Volte aqui e marque o pedido como enviado, com o número que o portal deu.',
]

/**
 * Points still to be confirmed with the operator, keyed by layout id and not by translator id.
 */
const A_CONFIRMAR: Readonly<Record<string, readonly string[]>> = {
  vr: ['Cada registro vai com 350 posições, como no arquivo de retorno da VR.'],
  riocard: [
    'A versão, a cidade, a rede e o tipo de cartão do cadastro de usuários vão como a empresa os digitou: confira nas tabelas do manual da RioCard.',
    'A data de liberação da carga vai como DDMMAAAA.',
  ],
  apb: [
    'Casas decimais do valor unitário: os manuais não trazem exemplo preenchido. Mande um teste com tarifa de R$ 4,30 — se a crítica voltar R$ 430,00, é o outro formato.',
    'Tabela de ITENS (código de cada linha de ônibus e a tarifa) — só a central da operadora entrega, por região.',
    'ID_CLIENT_CLI: o identificador da sua empresa na operadora.',
    'Rede de recarga (RJ): o manual da Jaé se contradiz (tabela diz brancos, nota manda preencher). Envie um teste com e outro sem.',
  ],
  alelo: ['Cada registro vai com 240 posições, e as datas como DDMMAAAA.'],
}

/**
 * An entry in the table wins. Otherwise a spreadsheet contributes its own notice, only when marked
 * 'a-confirmar'; other layouts give an empty list.
 */
function aConfirmarNo(layout: string): readonly string[] {
  const planilha = acharLayout(layout)
  return A_CONFIRMAR[layout] ?? (planilha?.confianca === 'a-confirmar' ? [planilha.aviso] : [])
}

/** O id é o do leiaute, que é por onde os Parâmetros guardam o pedido-teste aceito. */
const tradutor = (layout: string, nome: string, resto: Partial<Tradutor>): Tradutor => ({
  id: layout,
  nome,
  layout,
  canal: ehLeiauteProprio(layout) ? 'arquivo' : 'planilha',
  homologar: aConfirmarNo(layout),
  roteiro: ROTEIRO,
  ...resto,
})

/**
 * Shared by Alelo and the generic transport spreadsheets, which can serve any listed card system.
 */
const DE_TODOS_OS_CARTOES = { intermediaria: true, sistemas: SISTEMAS_DE_CARTAO.map(({ id }) => id) }

/**
 * Order matters, as searches take the first match and intermediaries are offered in this sequence.
 * Operators without card systems add no entry, and the last group skips ids already in OPERADORAS
 * so they are not listed twice.
 */
export const TRADUTORES: readonly Tradutor[] = [
  ...OPERADORAS_VR_VA.map(({ id, nome, layout, beneficios }) =>
    tradutor(layout, nome, { fornecedora: id, beneficios }),
  ),
  ...Object.entries(OPERADORAS).flatMap(([layout, { nome, sistemas }]) =>
    sistemas.length ? tradutor(layout, nome, { sistemas, intermediaria: false }) : [],
  ),
  tradutor('apb', 'Jaé (arquivo no leiaute APB)', { id: 'apb-jae', intermediaria: true, sistemas: ['jae'] }),
  tradutor('alelo', 'Alelo (intermediária)', DE_TODOS_OS_CARTOES),
  ...layoutsDeArquivo.flatMap(({ id, nome, tipo }) =>
    tipo === 'VT' && !(id in OPERADORAS) ? tradutor(id, nome, DE_TODOS_OS_CARTOES) : [],
  ),
]

type Compra = Pick<CabecalhoDoPedido, 'beneficio' | 'operadora'>

/**
 * For transport, the main route must serve exactly one system and that system must be the order's
 * operator. For VR and VA the supplier must match and also offer the benefit, so a supplier that
 * only handles VR is not picked for a VA order.
 */
const tradutorPrincipal = ({ beneficio, operadora }: Compra, catalogo = TRADUTORES): Tradutor | null =>
  catalogo.find(({ intermediaria, sistemas, fornecedora, beneficios }) =>
    beneficio === 'VT'
      ? !intermediaria && sistemas?.length === 1 && sistemas[0] === operadora
      : fornecedora === operadora && beneficios?.includes(beneficio),
  ) ?? null

/**
 * The main route comes first when there is one, then the intermediaries in catalogue order. VR and
 * VA orders get no intermediaries, and an order nobody serves gets an empty list.
 */
export function tradutoresDoPedido(pedido: Compra, catalogo = TRADUTORES): Tradutor[] {
  const principal = tradutorPrincipal(pedido, catalogo)
  const intermediarias = catalogo.filter(
    ({ intermediaria, sistemas }) => pedido.beneficio === 'VT' && intermediaria && sistemas?.includes(pedido.operadora),
  )
  return principal ? [principal, ...intermediarias] : intermediarias
}

/**
 * A null id is simply not found; it does not fall back to the main route.
 */
export const acharTradutor = (id: string | null | undefined, catalogo = TRADUTORES): Tradutor | null =>
  catalogo.find(tradutor => tradutor.id === id) ?? null

/**
 * Fixed-column layouts are accepted per layout, so 'apb-jae' reads the mark stored under 'apb'.
 * Spreadsheets use the translator id.
 */
const chaveDeHomologacao = ({ id, layout }: Tradutor): string => (ehLeiauteProprio(layout) ? layout : id)

export function homologacaoDoTradutor(tradutor: Tradutor, dados: DadosDaOperadora) {
  const marca = dados.homologado?.[chaveDeHomologacao(tradutor)]
  // A mark without a date does not count as acceptance.
  if (marca?.em) return { homologado: true, em: marca.em, porNome: marca.porNome ?? null, pendencias: [] }
  const pontos = [...pendenciasDeHomologacao(tradutor.layout, dados), ...tradutor.homologar]
  // Keeps the list from being empty while acceptance is missing, so the screen has a reason to
  // show.
  const pendencias = pontos.length ? pontos : ['Falta o primeiro pedido aceito pela fornecedora.']
  return { homologado: false, em: null, porNome: null, pendencias }
}

/**
 * Works from the layout alone, without a translator, and may return an empty list even before
 * acceptance, unlike homologacaoDoTradutor.
 */
export const pontosAConfirmar = (layout: string, dados: DadosDaOperadora): string[] =>
  dados.homologado?.[layout]?.em ? [] : [...pendenciasDeHomologacao(layout, dados), ...aConfirmarNo(layout)]

interface ValoresDoRoteiro {
  empresa: string
  cnpj: string
  pessoas: number
  totalCentavos: number
  arquivo?: string | null
  forma: string
  credito: string
  beneficio: Beneficio
  produtoVR?: string | null
}

const BENEFICIO_NO_PORTAL: Readonly<Record<Beneficio, string>> = {
  VA: 'ALIMENTAÇÃO (vale-alimentação)',
  VR: 'REFEIÇÃO (vale-refeição)',
  VT: 'VALE-TRANSPORTE',
}

/**
 * Fills the steps with the order's values. The steps come from the translator, so one with its own
 * roteiro goes through the same substitution.
 */
export function roteiroDoTradutor({ roteiro, layout }: Tradutor, valores: ValoresDoRoteiro): string[] {
  const textos = new Map([
    ['empresa', valores.empresa],
    ['cnpj', formatarCnpj(valores.cnpj) || 'não cadastrado'],
    ['pessoas', String(valores.pessoas)],
    ['total', formatarCentavos(valores.totalCentavos)],
    ['arquivo', valores.arquivo || '(arquivo)'],
    ['forma', valores.forma],
    ['credito', valores.credito],
    ['beneficio', BENEFICIO_NO_PORTAL[valores.beneficio]],
  ])
  // An unknown name keeps its braces, which makes a typing mistake visible. The replacement is a
  // function, so a "$" inside a value is inserted literally.
  const passos = roteiro.map(passo => passo.replace(/\{(\w+)\}/g, (marca, nome) => textos.get(nome) ?? marca))
  // Only the VR layout carries a product inside the file. A missing or unknown product adds no
  // step.
  const produto = layout === 'vr' && PRODUTOS_DA_VR.get(valores.produtoVR ?? '')
  // With the upload step at index 1, the product goes in at index 2. If no step mentions the
  // upload, findIndex gives -1, the sum is 0 and the product goes to the end.
  if (produto)
    passos.splice(
      roteiro.findIndex(passo => /suba o arquivo/i.test(passo)) + 1 || passos.length,
      0,
      `${produto.noPortal} É o produto que está dentro do arquivo; outro produto, a VR recusa o pedido inteiro.`,
    )
  return passos
}
