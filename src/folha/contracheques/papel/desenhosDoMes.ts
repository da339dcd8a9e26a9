/*
 * Draws the monthly payslip in several layouts, from a plain statement with a receipt to a
 * two-column page and one with a chart. The simpler layouts chain whole shared blocks, while the
 * richer ones build their own rows and place them between those blocks. Every layout returns a
 * single HTML string and leaves the document untouched, passing altered copies when a block must
 * omit something. `ondeCai` and `voceRecebe` also serve the phone card.
 */
import { escaparHtml, negrito } from '@/data/papel/html'
import { comInicialMaiuscula, comPontos } from '@/data/texto/basico'
import { type DocumentoDePagamento, tituloDoDocumento, type VerbaDoContracheque } from '../documento'
import {
  basesDoMes,
  cabecalho,
  caixa,
  cargoComCbo,
  cinza,
  comCnpj,
  type Desenho,
  dadosDaPessoa,
  demonstrativo,
  fatos,
  marcaNoTopo,
  mensagens,
  recibo,
  reciboConferivel,
  tabela,
  tabelaDeVerbas,
  totais,
} from './blocos'
import {
  competenciaDoDocumento,
  creditoDoPagamento,
  dataEscrita,
  dinheiro,
  ouTraco,
  periodoDaCompetencia,
  quantia,
  quantiaSeHouver,
} from './formatos'
import { graficoDosDescontos } from './graficoDosDescontos'

export const classico: Desenho = (doc, opcoes) => demonstrativo(doc, opcoes) + reciboConferivel(doc, opcoes)

export const comDigital: Desenho = (doc, opcoes) =>
  demonstrativo(doc, opcoes) + recibo(doc, { digital: true, porExtenso: true })

/**
 * Adds the time record between the statement and the receipt. Days and sums are tested separately,
 * so either can appear without the other, and an empty list leaves no bare table heading behind.
 */
export const explicado: Desenho = (doc, opcoes) => {
  const { linhas = [], resumo = [] } = doc.extras?.espelho ?? {}
  const dias = linhas.map(({ dia, batidas }) => [ouTraco(dia), ouTraco(batidas)])
  const somas = resumo.map(({ rotulo, valor }): [string, string] => [escaparHtml(rotulo), valor])
  const espelho = (dias.length ? tabela(['Dia', 'Batidas'], dias) : '') + (somas.length ? fatos('bases', somas) : '')
  return demonstrativo(doc, opcoes, { como: true }) + espelho + reciboConferivel(doc, opcoes)
}

/**
 * Bank and payment date are blanked in a shallow copy seen only by `dadosDaPessoa`; the blocks
 * after it receive the original document. The CPF is hidden here whatever the options say, and no
 * receipt follows.
 */
export const compacto: Desenho = (doc, opcoes) =>
  cabecalho(doc) +
  dadosDaPessoa({ ...doc, pessoa: { ...doc.pessoa, banco: null }, pagamento: null }, { mostrarCpf: false }) +
  tabelaDeVerbas(doc) +
  totais(doc) +
  basesDoMes(doc, opcoes)

/**
 * Blank or whitespace-only text gives nothing at all, since an empty `em` would still be painted
 * as a small coloured pill.
 */
const etiqueta = (texto: string | null | undefined): string => (texto?.trim() ? `<em>${escaparHtml(texto)}</em>` : '')

/**
 * Builds one half of the two-column layout from the items that have a nonzero amount on that side.
 * The total is the document's own figure, not a sum of the rows shown.
 */
function ladoDasVerbas({ verbas }: DocumentoDePagamento, lado: 'provento' | 'desconto', titulo: string, total: number) {
  const linhas = verbas
    .filter(verba => verba[lado])
    .map(verba => [
      `${etiqueta(verba.codigo)} ${escaparHtml(verba.descricao)} ${etiqueta(verba.referencia)}`,
      quantia(verba[lado]),
    ])
  // With no items, a dash row keeps the column from looking cut off. The total must stay the last
  // row, because the `com-total` style puts the table's last row in bold.
  return tabela([titulo, ''], [...(linhas.length ? linhas : [['—', '']]), ['Total', quantia(total)]], 1, 'com-total')
}

/**
 * The common ending of `duasColunas` and `moderno`; a change here affects both.
 */
const fechoDoMes: Desenho = (doc, opcoes) => mensagens(doc) + basesDoMes(doc, opcoes) + reciboConferivel(doc, opcoes)

/**
 * Totals come before the items in this layout. The payment is removed from the personal data
 * because the credit date already stands beside the net amount, while the bank stays.
 */
export const duasColunas: Desenho = (doc, opcoes) => {
  const titulo = tituloDoDocumento(doc)
  const quando = competenciaDoDocumento(doc)
  return [
    caixa('topo', marcaNoTopo(doc), caixa('titulo', negrito(titulo), `<p>${escaparHtml(quando)}</p>`)),
    fatos('totais', [
      ['Total de vencimentos', dinheiro(doc.totalProventos)],
      ['Total de descontos', dinheiro(doc.totalDescontos)],
      [comPontos('Valor líquido', creditoDoPagamento(doc)), dinheiro(doc.liquido)],
    ]),
    dadosDaPessoa({ ...doc, pagamento: null }, opcoes),
    caixa(
      'lados',
      ladoDasVerbas(doc, 'provento', 'Vencimentos', doc.totalProventos),
      ladoDasVerbas(doc, 'desconto', 'Descontos', doc.totalDescontos),
    ),
    fechoDoMes(doc, opcoes),
    caixa('pe', cinza(comPontos(doc.empresa.nome, titulo, quando)), cinza(doc.pessoa.nome)),
  ].join('')
}

export const ondeCai = (doc: DocumentoDePagamento): string =>
  comPontos(comInicialMaiuscula(creditoDoPagamento(doc)), doc.pessoa.banco)

/**
 * The supporting line is the caller's choice: `moderno` passes only where the money lands, and the
 * phone card adds the comparison with the previous month.
 */
export const voceRecebe = (doc: DocumentoDePagamento, apoio: string): string =>
  caixa('recebe', '<span>Você recebe</span>', negrito(dinheiro(doc.liquido)), cinza(apoio))

/**
 * The `&&` keeps an empty cell empty; without it, an earning would show a lone minus sign in the
 * deductions column. A deduction of 12345 becomes "− 123,45".
 */
const linhaModerna = ({ codigo, descricao, referencia, comoFoiCalculado, provento, desconto }: VerbaDoContracheque) => [
  `${etiqueta(codigo)} ${escaparHtml(comPontos(descricao, referencia))}${cinza(comoFoiCalculado)}`,
  quantiaSeHouver(provento),
  quantiaSeHouver(desconto) && `− ${quantia(desconto)}`,
]

export const moderno: Desenho = (doc, opcoes) => {
  const { nome, matricula, admissao, posto, cpf } = doc.pessoa
  const quando = comPontos(competenciaDoDocumento(doc), periodoDaCompetencia(doc.competencia))
  // The admission label depends on the formatted date, so it never stands without one. The CPF
  // disappears only when the option is exactly false; leaving the option out shows it.
  const outros = [
    cargoComCbo(doc),
    dataEscrita(admissao) && `Admissão ${dataEscrita(admissao)}`,
    posto,
    opcoes.mostrarCpf !== false && cpf && `CPF ${cpf}`,
  ]
  // The title box has to come right before the net pay box, as the style aligns the latter to the
  // right only when it directly follows `.titulo`.
  return [
    marcaNoTopo(doc),
    caixa(
      'faixa',
      caixa('titulo', negrito(tituloDoDocumento(doc)), `<p>${escaparHtml(quando)}</p>`),
      voceRecebe(doc, ondeCai(doc)),
    ),
    caixa(
      'em-linha',
      `<span>${comPontos(negrito(nome), matricula && `matrícula ${escaparHtml(matricula)}`)}</span>`,
      ...outros.map(fato => fato && `<span>${escaparHtml(fato)}</span>`),
    ),
    tabela(['Descrição', 'Vencimentos', 'Descontos'], doc.verbas.map(linhaModerna), 2),
    fatos('totais', [
      ['Vencimentos', dinheiro(doc.totalProventos)],
      ['Descontos', dinheiro(doc.totalDescontos)],
      ['Líquido', dinheiro(doc.liquido)],
    ]),
    graficoDosDescontos(doc),
    fechoDoMes(doc, opcoes),
    caixa('pe', cinza(`${comPontos(doc.empresa.nome, comCnpj(doc))} — documento pessoal.`)),
  ].join('')
}
