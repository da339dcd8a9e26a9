/*
 * Builds the HTML of two yearly documents: a month-by-month grid and an income statement set out
 * in numbered boxes. Each drawing reads its own part of `extras`, turns it into rows, and joins
 * the shared blocks into one string. When that part is absent, empty defaults take over, so the
 * headings and frames still come out. Free text in the rows is escaped here, before it is placed
 * inside tags.
 */
import { MESES_CURTOS } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import { TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO, type ValorDescrito } from '../documento'
import { cabecalho, caixa, cinza, type Desenho, dadosDaPessoa, fatos, tabela } from './blocos'
import { anoDoDocumento, ouTraco, quantia, quantiaSeHouver } from './formatos'

/**
 * Cells are matched to months by position. Each row walks `meses`, not `valores`, so a short list
 * leaves blank cells and surplus values are dropped.
 */
export const fichaAnual: Desenho = (doc, opcoes) => {
  const { meses = [], linhas = [] } = doc.extras?.anual ?? {}
  // "2026-03" gives "03", hence index 2, the third short name. A text such as "13o" has nothing
  // after its fifth character, which gives index -1 and no name, so the escaped text itself
  // becomes the heading.
  const colunas = meses.map(mes => MESES_CURTOS[Number(mes.slice(5)) - 1] ?? escaparHtml(mes))
  const corpo = linhas.map(({ descricao, valores, total, tipo }) => [
    (tipo === 'desconto' ? '(−) ' : '') + escaparHtml(descricao),
    ...meses.map((_, i) => quantiaSeHouver(valores[i])),
    `<b>${quantia(total)}</b>`,
  ])
  // Twelve months give 13 here: the month columns plus the total.
  const grade = tabela(['Descrição', ...colunas, 'Total'], corpo, meses.length + 1, 'anual')
  return cabecalho(doc) + dadosDaPessoa(doc, opcoes) + grade
}

/**
 * Both arguments enter the markup as they are, so callers escape free text first.
 */
const quadro = (titulo: string, html: string): string => caixa('quadro', `<h2>${titulo}</h2>`, html)

/**
 * The `||` covers two cases at once: a null list gives undefined and an empty list joins to '',
 * and both end as the dash paragraph.
 */
const valores = (itens: readonly ValorDescrito[] | null | undefined): string =>
  itens
    ?.map(({ descricao, valor }) => caixa('linha', `<span>${escaparHtml(descricao)}</span><b>${quantia(valor)}</b>`))
    .join('') || '<p>—</p>'

/**
 * Pairs a field of the statement's extras with its printed label, in print order. `as const` keeps
 * the field names literal, so `dados[campo]` stays typed.
 */
const TRIBUTAVEIS = [
  ['rendimentos', '1. Total dos rendimentos (inclusive férias)'],
  ['previdenciaOficial', '2. Contribuição previdenciária oficial'],
  ['previdenciaComplementar', '3. Contribuição a previdência complementar'],
  ['pensao', '4. Pensão alimentícia'],
  ['irRetido', '5. Imposto sobre a renda retido na fonte'],
] as const

/**
 * An absent taxable amount becomes 0 and is printed as a zero amount, because `quantia` would turn
 * undefined into a blank.
 */
export const informe: Desenho = doc => {
  const { empresa, pessoa } = doc
  const dados = doc.extras?.informe ?? {}
  // With `||`, an empty or zero year also falls back to the first four characters of the
  // document's period.
  const ano = dados.anoCalendario || anoDoDocumento(doc)
  const identificacao = (nome: [string, unknown], numero: [string, unknown]) => fatos('sem-borda', [nome, numero])
  return [
    cabecalho(doc, { titulo: `${TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO.informe} — ano-calendário ${ano}` }),
    quadro(
      '1. Fonte pagadora pessoa jurídica',
      identificacao(['Nome empresarial:', empresa.nome], ['CNPJ', empresa.cnpj]),
    ),
    quadro(
      '2. Pessoa física beneficiária dos rendimentos',
      `${identificacao(['Nome completo:', pessoa.nome], ['CPF', pessoa.cpf])}<p>Natureza do rendimento: trabalho assalariado</p>`,
    ),
    quadro(
      '3. Rendimentos tributáveis, deduções e imposto sobre a renda retido na fonte',
      valores(TRIBUTAVEIS.map(([campo, descricao]) => ({ descricao, valor: dados[campo] ?? 0 }))),
    ),
    quadro('4. Rendimentos isentos e não tributáveis', valores(dados.isentos)),
    quadro('5. Rendimentos sujeitos à tributação exclusiva (rendimento líquido)', valores(dados.exclusivos)),
    quadro('7. Informações complementares', `<p>${ouTraco(dados.complementares)}</p>`),
    quadro(
      '8. Responsável pelas informações',
      caixa('linha', `<span>${ouTraco(dados.responsavel)}</span><span>Data ____/____/______</span>`),
    ),
    cinza(
      'Quadros e numeração no modelo da Receita Federal — o texto exato e os campos de cada ano são conferidos pelo contador antes da entrega.',
    ),
  ].join('')
}
