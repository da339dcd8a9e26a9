/*
 * Builds the printable vacation receipt, or a preview of it while the payment is not registered.
 * The amounts arrive already calculated, in cents; the code here formats them, drops empty rows
 * and adds up only the deductions. One body with the employee, the dates, the amounts, the
 * calculation base, the declaration of receipt and the signatures is put together once and
 * repeated in two copies. The pago flag decides the labels, the seal, the density and whether each
 * copy opens with the preview note.
 */
import { mesAnoDaAgenda } from '@/data/base/agenda'
import type { Dia } from '@/data/calendario/dias'
import {
  assinaturasDoPapel,
  dataDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { DescontoNasFerias, ImpostoNaCompetencia, LinhaDoRecibo } from '@/folha/ferias/recibo'
import { type DadosDoAvisoDeFerias, tabelaDoAquisitivo, tabelaDoColaborador } from './papelAvisoDeFerias'

/**
 * Every field ending in Centavos is an amount in cents. The gross and net figures are printed as
 * given, without being checked against the rows, so the caller must pass values that agree with
 * proventos and the deductions.
 */
export interface DadosDoReciboDeFerias {
  func: DadosDoAvisoDeFerias['func']
  empresa?: { nome?: string; cnpj?: string } | null
  inicio: Dia
  fim: Dia
  retorno: Dia
  diasGozados: number
  diasAbono: number
  aquisitivoDe?: Dia
  aquisitivoAte?: Dia
  /** O dia em que foi pago, ou até quando se paga. */
  pagarAte: Dia
  /**
   * False makes the paper a preview: it reads "Pagar até" in place of "Pago em", and each copy
   * starts with the warning note.
   */
  pago: boolean
  proventos: readonly LinhaDoRecibo[]
  brutoCentavos: number
  inssCentavos: number
  irrfCentavos: number
  liquidoCentavos: number
  porCompetencia: readonly Pick<ImpostoNaCompetencia, 'competencia' | 'inssCentavos'>[]
  descontos: readonly DescontoNasFerias[]
  remuneracaoBaseCentavos: number
  mediaVariaveisCentavos: number
  /** O que conferir antes de pagar; só na prévia. */
  avisos?: readonly string[]
}

/**
 * Null leaves the cell blank, for the column a row does not use; a zero would still be printed as
 * money.
 */
const celula = (centavos: number | null) => `<td class="dir">${centavos === null ? '' : dinheiroDoPapel(centavos)}</td>`
/**
 * The label is escaped here, so callers pass plain text. Earnings pass null as desconto and
 * deductions pass null as provento, while the totals row fills both columns.
 */
const linhaDaVerba = (rotulo: string, provento: number | null, desconto: number | null): string =>
  `<tr><td>${escaparHtml(rotulo)}</td>${celula(provento)}${celula(desconto)}</tr>`

/**
 * Vacations that cross a month end can have INSS in two months. With two or more entries the label
 * shows the share of each month inside the parentheses, while the row still carries the single
 * total; with none or one it is just INSS.
 */
function rotuloDoInss(porCompetencia: DadosDoReciboDeFerias['porCompetencia']): string {
  if (porCompetencia.length < 2) return 'INSS'
  const partes = porCompetencia.map(
    ({ competencia, inssCentavos }) => `${mesAnoDaAgenda(competencia)}: ${dinheiroDoPapel(inssCentavos)}`,
  )
  return `INSS (${partes.join(' · ')})`
}

function verbasDoRecibo(recibo: DadosDoReciboDeFerias): string {
  const { inssCentavos, irrfCentavos, brutoCentavos, liquidoCentavos } = recibo
  // INSS and IRRF come first, then the other deductions in the order received. One tied to a month
  // gets that month in its label, with the remark that it had no salary.
  const descontos: [rotulo: string, centavos: number][] = [
    [rotuloDoInss(recibo.porCompetencia), inssCentavos],
    ['IRRF (calculado em separado)', irrfCentavos],
    ...recibo.descontos.map(({ descricao, competencia, valorCentavos }): [string, number] => [
      competencia ? `${descricao} — ${mesAnoDaAgenda(competencia)}, mês sem salário` : descricao,
      valorCentavos,
    ]),
  ]
  // Only deductions above zero become rows, and the total is summed from this same list, so the
  // Descontos column adds up to its total. For example, INSS 300.00, IRRF 0 and another deduction
  // of 50.00 give two rows and a total of 350.00.
  const positivos = descontos.filter(([, centavos]) => centavos > 0)
  const total = positivos.reduce((soma, [, centavos]) => soma + centavos, 0)
  return tabelaDoPapel(
    [
      { cabecalho: 'Descrição' },
      { cabecalho: 'Proventos', alinhamento: 'direita', largura: '22%' },
      { cabecalho: 'Descontos', alinhamento: 'direita', largura: '22%' },
    ],
    [
      ...recibo.proventos
        .filter(({ centavos }) => centavos !== 0)
        .map(({ rotulo, centavos }) => linhaDaVerba(rotulo, centavos, null)),
      ...positivos.map(([rotulo, centavos]) => linhaDaVerba(rotulo, null, centavos)),
    ],
    `${linhaDaVerba('Totais', brutoCentavos, total)}<tr><td>Líquido a receber</td><td class="dir" colspan="2">${dinheiroDoPapel(liquidoCentavos)}</td></tr>`,
  )
}

/**
 * Explains the base under the amounts. With neither a monthly remuneration nor an average above
 * zero there is nothing to explain, and the empty string disappears when the body is joined.
 */
function notaDaBase({ remuneracaoBaseCentavos, mediaVariaveisCentavos }: DadosDoReciboDeFerias): string {
  if (!(remuneracaoBaseCentavos > 0 || mediaVariaveisCentavos > 0)) return ''
  // The average gets its own clause only when positive, so a person without variable pay does not
  // read about an average of zero.
  const media =
    mediaVariaveisCentavos > 0
      ? ` mais a média dos adicionais variáveis do período aquisitivo de <b>${dinheiroDoPapel(mediaVariaveisCentavos)}</b> (art. 142 §6º)`
      : ''
  return notaDoPapel(
    `Base de cálculo: remuneração mensal de <b>${dinheiroDoPapel(remuneracaoBaseCentavos)}</b>${media}. O 1/3 constitucional incide sobre as férias e sobre o abono (CF, art. 7º XVII). O abono e o seu terço não sofrem desconto de INSS nem de IRRF (natureza indenizatória).`,
  )
}

/**
 * The warnings are plain text, so each one is escaped and put on its own line after the fixed
 * message. With no list, only the fixed message is printed.
 */
const notaDaPrevia = (avisos: readonly string[] = []): string =>
  notaDoPapel(
    `<b>Prévia — confira antes de pagar.</b> O pagamento ainda não foi registrado no sistema; os valores ficam congelados quando ele for registrado na aba Férias da ficha.${avisos.map(aviso => `<br>${escaparHtml(aviso)}`).join('')}`,
    'atencao',
  )

/** O recibo que a pessoa assina quando as férias são pagas; antes disso, uma prévia que se diz prévia. */
export function papelDoReciboDeFerias(recibo: DadosDoReciboDeFerias, marca: MarcaDoPapel): string {
  const { func, empresa, diasGozados, diasAbono, pago, aquisitivoDe, aquisitivoAte, liquidoCentavos } = recibo
  const nomeDaEmpresa = (empresa?.nome || marca.empresa || '').trim()
  const inicio = dataDoPapel(recibo.inicio)
  const fim = dataDoPapel(recibo.fim)
  // Goes in the middle of the declaration the employee signs. Without any company name the
  // sentence still reads correctly, as "Recebi do meu empregador".
  const quem = nomeDaEmpresa ? `de <b>${escaparHtml(nomeDaEmpresa)}</b>` : 'do meu empregador'
  // The sections are strings joined without a separator, so their order here is the order on
  // paper, and a section that does not apply is simply an empty string.
  const corpo = [
    secaoDoPapel('Colaborador', tabelaDoColaborador(func)),
    destaquesDoPapel([
      { rotulo: 'Gozo', valor: `${inicio} a ${fim}`, apoio: `${diasGozados} dias` },
      { rotulo: 'Retorno ao trabalho', valor: dataDoPapel(recibo.retorno) },
      ...(diasAbono > 0
        ? [{ rotulo: 'Abono pecuniário', valor: `${diasAbono} dias`, apoio: 'vendidos (art. 143)' }]
        : []),
      { rotulo: pago ? 'Pago em' : 'Pagar até', valor: dataDoPapel(recibo.pagarAte), apoio: 'art. 145' },
    ]),
    aquisitivoDe && aquisitivoAte
      ? secaoDoPapel('Período aquisitivo', tabelaDoAquisitivo(aquisitivoDe, aquisitivoAte))
      : '',
    secaoDoPapel('Verbas', verbasDoRecibo(recibo)),
    notaDaBase(recibo),
    notaDoPapel(
      `Recebi ${quem} a importância líquida de <b>${dinheiroDoPapel(liquidoCentavos)}</b>, referente às minhas férias de ${inicio} a ${fim}, conforme as verbas acima, dando plena quitação deste pagamento (art. 145, parágrafo único, da CLT).`,
    ),
    assinaturasDoPapel([
      {
        nome: func.nome,
        cargo: func.cargo,
        rotuloVazio: 'Colaborador',
        dicaVazio: 'assinatura e data do recebimento',
        respondeNoPortal: true,
      },
      { nome: nomeDaEmpresa, cargo: 'Departamento Pessoal', rotuloVazio: 'Pela empresa' },
    ]),
  ].join('')
  // The preview note goes on both copies, so neither sheet can pass for a receipt on its own. Once
  // paid, the note is gone and avisos is not printed, even if the caller still sends it.
  const via = (qual: string, para: string) =>
    (pago ? '' : notaDaPrevia(recibo.avisos)) + notaDoPapel(`<b>${qual} via</b> — ${para}`) + corpo
  // The content goes in paginas, one entry per copy, which is why corpo is empty.
  return montarPapel({
    relatorio: 'recibo-ferias',
    marca: {
      ...marca,
      empresa: nomeDaEmpresa,
      ...(empresa?.cnpj && { sublinha: `CNPJ ${empresa.cnpj}` }),
    },
    titulo: 'Recibo de férias',
    identificacao: `${inicio} a ${fim}`,
    selo: { texto: pago ? 'Duas vias' : 'Prévia' },
    corpo: '',
    paginas: [via('1ª', 'Colaborador'), via('2ª', 'Empresa')],
    vias: true,
    // Cada via numa folha, com as assinaturas; a prévia ainda leva os avisos.
    densidade: pago ? 'media' : 'compacta',
    tituloJanela: `Recibo de férias — ${func.nome}`,
    rodape: 'CLT, arts. 142 a 145 · CF, art. 7º XVII · Lei 8.212/91, art. 28 §9º',
  })
}
