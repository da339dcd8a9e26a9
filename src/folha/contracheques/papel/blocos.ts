/*
 * Builds the HTML pieces that payslip and receipt designs are assembled from. The first helpers
 * make boxes, lists of facts and tables; the later ones fill them from a document, and
 * demonstrativo chains them from the header down to the calculation bases. Empty pieces become
 * empty text and disappear when joined, so a design can include them without checking. The box and
 * table helpers insert their content as it comes, which leaves escaping to whoever builds that
 * content.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { escaparHtml, negrito } from '@/data/papel/html'
import { comPontos } from '@/data/texto/basico'
import { extenso } from '@/data/texto/extenso'
import { type DocumentoDePagamento, ehDocumentoAnual, tituloDoDocumento } from '../documento'
import {
  competenciaDoDocumento,
  dataEscrita,
  dinheiro,
  enderecoDoLogo,
  enderecoDoQr,
  type OpcoesDoContracheque,
  ouTraco,
  periodoDaCompetencia,
  quandoSePagou,
  quantia,
  quantiaSeHouver,
} from './formatos'

type Doc = DocumentoDePagamento
/**
 * Covers what an expression such as cpf && [...] may yield, so optional parts can be written
 * inline.
 */
type Talvez<T> = T | false | 0 | '' | null | undefined

/** Um documento num desenho. */
export type Desenho = (doc: Doc, opcoes: OpcoesDoContracheque) => string

/** As partes já são HTML; as vazias não entram. */
export const caixa = (classe: string, ...partes: Talvez<string>[]): string =>
  `<div class="${classe}">${partes.filter(Boolean).join('')}</div>`

/**
 * Takes plain text, not HTML: markup passed here would show up as characters.
 */
export const cinza = (texto: Talvez<string>): string => (texto ? `<small>${escaparHtml(texto)}</small>` : '')

/**
 * The label goes in as HTML while the value passes through ouTraco. Skipped items stay falsy
 * through the map and are dropped by caixa.
 */
export const fatos = (classe: string, itens: readonly Talvez<[rotulo: string, valor: unknown]>[]): string =>
  caixa(`fatos ${classe}`, ...itens.map(item => item && `<div><span>${item[0]}</span><b>${ouTraco(item[1])}</b></div>`))

/** As células são HTML; as últimas `numeros` colunas se alinham à direita. */
export function tabela(cabecalhos: readonly string[], linhas: readonly string[][], numeros = 0, classe = ''): string {
  // Alignment counts from the right: with 5 headers and numeros at 3, the columns at indexes 2, 3
  // and 4 get the num class.
  const linha = (celulas: readonly string[], marca: string) =>
    `<tr>${celulas.map((celula, i) => `<${marca}${i < cabecalhos.length - numeros ? '' : ' class="num"'}>${celula}</${marca}>`).join('')}</tr>`
  // No rows gives an empty text, which the next line replaces with a dash spanning all the
  // columns.
  const corpo = linhas.map(celulas => linha(celulas, 'td')).join('')
  return `<table class="${classe}"><thead>${linha(cabecalhos, 'th')}</thead><tbody>${corpo || `<tr><td colspan="${cabecalhos.length}">—</td></tr>`}</tbody></table>`
}

export const comCnpj = ({ empresa }: Doc): string => (empresa.cnpj ? `CNPJ ${empresa.cnpj}` : '')

export const cargoComCbo = ({ pessoa }: Doc): string => comPontos(pessoa.cargo, pessoa.cbo && `CBO ${pessoa.cbo}`)

export function marcaNoTopo(
  doc: Doc,
  { semLogo = false, sublinha = comPontos(comCnpj(doc), doc.empresa.endereco) } = {},
) {
  // Without a usable logo address there is no image at all, just the company's name and the line
  // below it.
  const logo = !semLogo && enderecoDoLogo(doc.empresa.logo)
  return caixa(
    'marca',
    logo && `<img src="${escaparHtml(logo)}" alt=""/>`,
    caixa('empresa', `<b>${ouTraco(doc.empresa.nome)}</b>`, cinza(sublinha)),
  )
}

export function cabecalho(doc: Doc, { semLogo = false, titulo = tituloDoDocumento(doc) } = {}): string {
  // An annual document has no monthly period, so the parentheses are left out with it.
  const periodo = !ehDocumentoAnual(doc) && periodoDaCompetencia(doc.competencia)
  const quando = `<p>${escaparHtml(competenciaDoDocumento(doc))} ${cinza(periodo && `(${periodo})`)}</p>`
  return caixa('topo', marcaNoTopo(doc, { semLogo }), caixa('titulo', negrito(titulo), quando))
}

export function dadosDaPessoa(doc: Doc, { mostrarCpf = true }: OpcoesDoContracheque): string {
  const { nome, matricula, admissao, posto, departamento, cpf, banco } = doc.pessoa
  // Bank and payment date belong to the monthly kinds and are omitted on annual documents, even if
  // filled in.
  const doMes = !ehDocumentoAnual(doc)
  // The workplace takes the department's position when there is one. The CPF needs both the option
  // and a value to appear.
  return fatos('pessoa', [
    ['Colaborador', comPontos(matricula, nome)],
    ['Cargo', cargoComCbo(doc)],
    ['Admissão', dataEscrita(admissao)],
    posto ? ['Local de trabalho', posto] : ['Departamento', departamento],
    mostrarCpf && cpf && ['CPF', cpf],
    doMes && banco && ['Crédito', banco],
    doMes && doc.pagamento?.data && ['Data do pagamento', quandoSePagou(doc)],
  ])
}

export function tabelaDeVerbas({ verbas }: Doc, { como = false } = {}): string {
  // If no item has a code, the first column goes away. Headers and cells are cut by the same
  // amount to stay aligned, and the three right-aligned columns are unaffected because they are
  // counted from the end.
  const desde = verbas.some(({ codigo }) => codigo?.trim()) ? 0 : 1
  const linhas = verbas.map(({ codigo, descricao, comoFoiCalculado, referencia, provento, desconto }) => [
    escaparHtml(codigo),
    escaparHtml(descricao) + cinza(como && comoFoiCalculado),
    escaparHtml(referencia),
    quantiaSeHouver(provento),
    quantiaSeHouver(desconto),
  ])
  const colunas = ['Cód.', 'Descrição', 'Referência', 'Vencimentos', 'Descontos']
  return tabela(
    colunas.slice(desde),
    linhas.map(celulas => celulas.slice(desde)),
    3,
  )
}

export const totais = (doc: Doc): string =>
  fatos('totais', [
    ['Total de vencimentos', quantia(doc.totalProventos)],
    ['Total de descontos', quantia(doc.totalDescontos)],
    ['Valor líquido', dinheiro(doc.liquido)],
  ])

/**
 * A document without bases still prints the grid, since each value is read optionally. The IRRF
 * bracket, when known, takes the place of the number of dependants.
 */
export const basesDoMes: Desenho = ({ bases }, { mostrarFgts = true }) =>
  fatos('bases', [
    ['Salário base', quantia(bases?.salarioBase)],
    ['Sal. contr. INSS', quantia(bases?.baseInss)],
    ['Base cálc. FGTS', quantia(bases?.baseFgts)],
    mostrarFgts && ['FGTS do mês', quantia(bases?.fgtsMes)],
    ['Base cálc. IRRF', quantia(bases?.baseIrrf)],
    bases?.faixaIrrf ? ['Faixa IRRF', bases.faixaIrrf] : ['Dep. IRRF', bases?.dependentesIrrf],
  ])

/**
 * At most the first four messages are printed. Each is escaped before joining, so the line breaks
 * between them remain HTML.
 */
export const mensagens = (doc: Doc): string =>
  doc.mensagens?.length ? caixa('nota', doc.mensagens.slice(0, 4).map(escaparHtml).join('<br/>')) : ''

/** O que a pessoa disse no portal. Nada mais do que um recibo costuma declarar são palavras dela. */
export const respostaDoPortal = ({ pessoa, recebido }: Doc): string =>
  recebido
    ? caixa(
        'recebido',
        `${negrito('Recebi e conferi.')} ${ouTraco(pessoa.nome)}, no Portal do Colaborador, em ${dataHoraBrAs(recebido.em)}. Código ${escaparHtml(recebido.codigo)}`,
      )
    : ''

/**
 * An answer given in the portal replaces the date, the signature line and the fingerprint box
 * altogether.
 */
export const assinatura = (doc: Doc, { digital = false } = {}): string =>
  respostaDoPortal(doc) ||
  caixa(
    'assinatura',
    '<span>Data ____/____/________</span>',
    caixa('risco', ouTraco(doc.pessoa.nome)),
    digital && caixa('digital', 'digital'),
  )

export function recibo(doc: Doc, { digital = false, porExtenso = false } = {}): string {
  // With an answer from the portal, the declaration of receipt below is not printed, as the person
  // did not state it there.
  if (doc.recebido) return caixa('recibo', respostaDoPortal(doc))
  // The amount is written out just for a positive whole number of centavos; zero, a negative or a
  // fraction keeps the figures alone.
  const escrito = porExtenso && Number.isInteger(doc.liquido) && doc.liquido > 0 ? ` (${extenso(doc.liquido)})` : ''
  // When the payment was made in parts, the sentence ends by telling when they were paid.
  const partes = doc.partesDoPagamento ? `: ${quandoSePagou(doc)}` : ''
  const frase = `Declaro ter recebido a importância líquida de ${negrito(dinheiro(doc.liquido))}${escrito} discriminada neste recibo${partes}.`
  return caixa('recibo', `<p>${frase}</p>`, assinatura(doc, { digital }))
}

export const autenticidade: Desenho = ({ autenticidade: selo }, { qr = true }) => {
  // Turning qr off removes the whole block, including the address and the code, not just the
  // image.
  if (!selo || !qr) return ''
  const imagem = enderecoDoQr(selo.qrSvg)
  const linhas = [
    `Confira a autenticidade em ${negrito(selo.url)}`,
    comPontos(`Código: ${negrito(selo.codigo)}`, selo.emitidoEm && `Emitido em ${dataEscrita(selo.emitidoEm)}`),
    cinza('A conferência confirma o documento sem mostrar dado pessoal.'),
  ]
  // The image is optional: without a usable QR address, the link and the code still allow checking
  // by hand.
  return caixa('autenticidade', imagem && `<img src="${imagem}" alt="Código QR"/>`, `<p>${linhas.join('<br/>')}</p>`)
}

/** O recibo e a conferência passam juntos para a outra página. */
export const reciboConferivel = (doc: Doc, opcoes: OpcoesDoContracheque, como?: { porExtenso: boolean }): string =>
  caixa('fecho', recibo(doc, como), autenticidade(doc, opcoes))

/** `depoisDaPessoa` é o que cada tipo de documento tem de seu: o período das férias, o motivo da saída. */
export const demonstrativo = (doc: Doc, opcoes: OpcoesDoContracheque, { como = false, depoisDaPessoa = '' } = {}) =>
  cabecalho(doc) +
  dadosDaPessoa(doc, opcoes) +
  depoisDaPessoa +
  tabelaDeVerbas(doc, { como }) +
  mensagens(doc) +
  totais(doc) +
  basesDoMes(doc, opcoes)
