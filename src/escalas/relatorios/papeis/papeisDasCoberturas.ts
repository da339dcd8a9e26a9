/*
 * Assembles two papers about shift coverage: one by posto, with an optional day-by-day list, and
 * one ranking the people who cover. Each takes records already computed, describes its tables as
 * lists of columns whose celula turns a record into cell markup, and passes the finished sections
 * to papelDoRelatorio. comDinheiro has to act in several places at once, since the cost column and
 * the note on money appear or vanish together. Labels and notes come from '../textos'.
 */
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { destaquesDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { type ColunaDeRegistros, comApoio, letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { horasEmTexto } from '../../jornada/horas'
import { type CoberturaDoPosto, somarCoberturas } from '../coberturaPorPosto'
import type { CoberturaFeita } from '../coberturasDoPeriodo'
import type { QuemCobriu } from '../quemMaisCobre'
import {
  apoioDaPessoa,
  custoEmTexto,
  descansoEmTexto,
  destaquesDasCoberturas,
  destaquesDeQuemCobre,
  dobrasDaPessoa,
  horasDaSemana,
  horasOuTraco,
  NOTA_DA_SEMANA,
  NOTA_DAS_COBERTURAS,
  NOTA_DO_DINHEIRO,
  noLugarDe,
  notaDosSemHorario,
  quantasDobras,
  quantosTurnos,
  ROTULOS_DAS_CATEGORIAS,
} from '../textos'
import { type PedidoDoRelatorio, papelDoRelatorio } from './relatorio'

const numero = <T>(cabecalho: string, pct: number, celula: ColunaDeRegistros<T>['celula']): ColunaDeRegistros<T> => ({
  cabecalho,
  celula,
  largura: `${pct}%`,
  alinhamento: 'direita',
})

/**
 * Conditions passed as false drop out before the join, so no stray space is left between
 * sentences.
 */
const notaFinal = (...frases: (string | false)[]): string => letraMiuda(frases.filter(Boolean).join(' '))

/**
 * The fixed widths add up to 75%, leaving the remaining 25% to the reason column, which holds the
 * longest text and declares no width.
 */
const DIA_A_DIA: ColunaDeRegistros<CoberturaFeita>[] = [
  { cabecalho: 'Dia', largura: '9%', celula: c => comApoio(diaBr(c.data), c.semHorario ? 'sem horário' : c.horario) },
  { cabecalho: 'Quem cobriu', largura: '20%', celula: c => comApoio(c.nome, c.desligado && 'desligado') },
  { cabecalho: 'Posto', largura: '20%', celula: c => comApoio(c.postoNome) },
  {
    cabecalho: 'No lugar de / motivo',
    // The rest time is shown only for a dobra; otherwise the false value leaves the cell without
    // supporting text.
    celula: c => comApoio(noLugarDe(c), c.dobra && `Dobra: ${descansoEmTexto(c.descansoMin)}`),
  },
  numero('Horas', 9, c =>
    c.semHorario
      ? '—'
      : comApoio(horasEmTexto(c.minutos), c.intervaloMin && `− ${horasEmTexto(c.intervaloMin)} intervalo`),
  ),
  {
    cabecalho: 'Origem',
    largura: '17%',
    celula: c => comApoio(ROTULOS_DAS_CATEGORIAS[c.categoria], c.aConfirmar && 'a confirmar pelo DP'),
  },
]

interface PedidoDaCobertura extends PedidoDoRelatorio {
  postos: readonly CoberturaDoPosto[]
  /**
   * Optional: when missing or empty, the day-by-day section is left out and the table by posto
   * still prints.
   */
  linhas?: readonly CoberturaFeita[]
  comDinheiro: boolean
  nomeDoCliente: (clienteId: string) => string | undefined
}

export function papelCoberturaPorPosto(pedido: PedidoDaCobertura): Papel {
  const { postos, linhas = [], comDinheiro, nomeDoCliente } = pedido
  // Summed once and used three times, in the highlights, the total row and the note on shifts
  // without a schedule, so the three cannot disagree.
  const total = somarCoberturas(postos)
  const porPosto = tabelaDeRegistros<CoberturaDoPosto>(
    [
      { cabecalho: 'Posto', celula: p => comApoio(p.postoNome, nomeDoCliente(p.clienteId)) },
      numero('Coberturas', 9, p => `${p.turnos}`),
      numero('Horas fora da escala', 11, p => horasOuTraco(p.minTotal)),
      numero('Do próprio posto', 10, p => horasOuTraco(p.minTitular)),
      numero('De outro posto', 10, p => horasOuTraco(p.minDeFora)),
      numero('Freelancer', 9, p => horasOuTraco(p.minFreelancer)),
      numero('Dobra', 9, p => comApoio(horasOuTraco(p.minDobra), p.turnosDobra && quantosTurnos(p.turnosDobra))),
      numero('Remanejo', 9, p => horasOuTraco(p.minRemanejo)),
      comDinheiro &&
        numero('Custo estimado', 11, p => comApoio(custoEmTexto(p.custoCentavos), p.custoIncompleto && 'incompleto')),
    ],
    postos,
    'Nenhuma cobertura neste período.',
    { ...total, postoId: '', postoNome: 'Total', clienteId: '' },
  )
  return papelDoRelatorio('escala-cobertura-posto', 'Cobertura e dobra por posto', pedido, [
    destaquesDoPapel(destaquesDasCoberturas(total, comDinheiro)),
    secaoDoPapel('Por posto', porPosto),
    linhas.length ? secaoDoPapel('Coberturas, dia a dia', tabelaDeRegistros(DIA_A_DIA, linhas, '')) : '',
    notaFinal(NOTA_DAS_COBERTURAS, comDinheiro && NOTA_DO_DINHEIRO, notaDosSemHorario(total.semHorario)),
  ])
}

/**
 * Gathers one line per week over the limit, then at most one line for dobras, which gives their
 * number and the shortest rest instead of listing each. Two weeks over the limit plus three dobras
 * make three lines. With nothing to report the cell shows a dash. The lines are joined with a
 * line-break tag, so the result is markup and must not be escaped again.
 */
function alertaNoPapel({ semanasAcima, vezesDobra, menorDescansoMin }: QuemCobriu): string {
  const alertas = semanasAcima.map(
    s => `Semana de ${diaEMes(s.de)} a ${diaEMes(s.ate)}: ${horasDaSemana(s)} do limite de ${s.limiteHoras}h`,
  )
  if (vezesDobra)
    alertas.push(`${quantasDobras(vezesDobra)} sem as 11h de descanso (menor: ${horasEmTexto(menorDescansoMin ?? 0)})`)
  return alertas.join('<br/>') || '—'
}

/**
 * The place is just the row index plus one, so it is only meaningful if pessoas arrives already
 * ranked.
 */
const LUGAR: ColunaDeRegistros<QuemCobriu> = { cabecalho: '#', largura: '4%', celula: (_, i) => `${i + 1}` }
const quem = (pessoa: QuemCobriu): string => comApoio(pessoa.nome, apoioDaPessoa(pessoa))

const DOS_FREELANCERS: ColunaDeRegistros<QuemCobriu>[] = [
  LUGAR,
  { cabecalho: 'Freelancer', celula: quem },
  numero('Vezes', 10, p => `${p.vezes}`),
  numero('Horas', 10, p => horasOuTraco(p.minutos)),
  numero('Postos', 10, p => `${p.postos}`),
]

export function papelQuemMaisCobre(
  pedido: PedidoDoRelatorio & { pessoas: readonly QuemCobriu[]; comDinheiro: boolean },
): Papel {
  const { pessoas, comDinheiro } = pedido
  // Freelancers get their own table, and filter keeps the incoming order, so numbering restarts in
  // each. If the ranking is employee, freelancer, employee, the staff table shows 1 and 2 and the
  // freelancer is 1 in the other. The highlights still receive the full list.
  const freelancers = pessoas.filter(({ freelancer }) => freelancer)
  const equipe = tabelaDeRegistros<QuemCobriu>(
    [
      LUGAR,
      { cabecalho: 'Pessoa', largura: '22%', celula: quem },
      numero('Vezes', 7, p => `${p.vezes}`),
      numero('Horas', 8, p => horasOuTraco(p.minutos)),
      numero('Dobras', 10, dobrasDaPessoa),
      numero('Postos', 7, p => `${p.postos}`),
      comDinheiro && numero('Custo estimado', 11, p => custoEmTexto(p.custoCentavos)),
      { cabecalho: 'Alerta', celula: alertaNoPapel },
    ],
    pessoas.filter(({ freelancer }) => !freelancer),
    'Ninguém da equipe cobriu neste período.',
  )
  // The staff section prints even when empty, with its own message, while the freelancer section
  // disappears when there are none.
  return papelDoRelatorio('escala-quem-mais-cobre', 'Quem mais cobre', pedido, [
    destaquesDoPapel(destaquesDeQuemCobre(pessoas)),
    secaoDoPapel('Equipe (CLT)', equipe),
    freelancers.length
      ? secaoDoPapel('Freelancers (diária — não é colaborador)', tabelaDeRegistros(DOS_FREELANCERS, freelancers, ''))
      : '',
    notaFinal(NOTA_DAS_COBERTURAS, NOTA_DA_SEMANA, comDinheiro && NOTA_DO_DINHEIRO),
  ])
}
