/*
 * Presents a list of use summaries in two forms: a landscape report with headline totals and a
 * table, and plain rows for a spreadsheet. Both start from the same ResumoDoUso objects, so
 * counting and matching of fuelings happen before this point. The report's cells return HTML and
 * must escape free text, while the spreadsheet rows carry raw values. Both keep what is unknown
 * apart from zero, with a dash or an 'ao menos' on paper and a blank cell or a short text in the
 * sheet.
 */
import { dataHoraBr, duracaoEmHoras } from '@/data/calendario/textos'
import { centavosParaCsv } from '@/data/csv/csv'
import { destaquesDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import {
  type ColunaDeRegistros,
  comApoio,
  letraMiuda,
  linhaDosFiltros,
  tabelaDeRegistros,
} from '@/data/papel/tabelaDeRegistros'
import { comMilhares, numeroBr } from '../regras/valores'
import type { Vistoria } from '../tipos'
import {
  litrosEValor,
  type ResumoDoUso,
  ROTULOS_DO_USO,
  resumoDosAbastecimentos,
  sabeSeAbasteceu,
  totaisDosUsos,
} from './resumo'
import { kmEmTexto, textoDaEntrega } from './textos'

/**
 * Escapes its argument, so pass plain text. Markup handed in would be printed literally, which is
 * why the bold tag in avariasNovas goes around the result.
 */
export const emVermelho = (texto: string): string => `<span style="color:#b91c1c">${escaparHtml(texto)}</span>`

/**
 * A null duration is unknown and becomes a dash. Zero minutes is a real duration and still goes
 * through the formatter.
 */
export const duracaoDoUso = (minutos: number | null): string => (minutos === null ? '—' : duracaoEmHoras(minutos))

const ladoDoUso = (vistoria: Vistoria | null): string =>
  vistoria ? comApoio(dataHoraBr(vistoria.em), kmEmTexto(vistoria.km)) : '—'

/**
 * The dash means there was nothing to compare, because the checkout or the return is missing. A
 * '0' means both exist and no new damage was found.
 */
function avariasNovas({ comparacao }: ResumoDoUso): string {
  if (!comparacao) return '—'
  const quantas = comparacao.novas.length
  return quantas ? `<b>${emVermelho(`${quantas}`)}</b>` : '0'
}

/**
 * Cells are inserted as HTML, so a new column with text from the records has to escape it or hand
 * it to a helper that does.
 */
const COLUNAS: readonly ColunaDeRegistros<ResumoDoUso>[] = [
  {
    cabecalho: 'Veículo',
    // The model is handed over raw because letraMiuda escapes it: the test with a model written in
    // bold tags finds them escaped in the final page. Escaping here as well would do it twice.
    celula: ({ uso }) => `<b>${escaparHtml(uso.placa || '—')}</b>${letraMiuda(uso.modelo)}`,
  },
  { cabecalho: 'Motorista', celula: ({ motorista }) => escaparHtml(motorista) },
  { cabecalho: 'Saída', celula: ({ uso }) => ladoDoUso(uso.retirada) },
  { cabecalho: 'Volta', celula: ({ uso }) => ladoDoUso(uso.devolucao) },
  { cabecalho: 'Tempo', alinhamento: 'direita', celula: ({ uso }) => duracaoDoUso(uso.minutos) },
  { cabecalho: 'Rodou', alinhamento: 'direita', celula: ({ uso }) => kmEmTexto(uso.kmRodado) || '—' },
  { cabecalho: 'Abastecimento', celula: resumo => escaparHtml(resumoDosAbastecimentos(resumo)) },
  { cabecalho: 'Avarias novas', alinhamento: 'centro', celula: avariasNovas },
  {
    cabecalho: 'Situação',
    // The approver is named just for a use already closed. In the other states the second argument
    // is false or undefined and the label stands alone.
    celula: ({ uso: { estado, devolucao } }) =>
      comApoio(
        ROTULOS_DO_USO[estado],
        estado === 'baixa-dada' && devolucao?.aprovadorNome && `por ${devolucao.aprovadorNome}`,
      ),
  },
]

/** Com algum uso por saber, a soma é o mínimo. */
function destaqueDosAbastecimentos(resumos: readonly ResumoDoUso[]) {
  const { abastecimentos, litros, valorCentavos } = totaisDosUsos(resumos)
  const rotulo = 'Abastecimentos'
  // With an empty list this is true, so a report without uses shows '0' rather than a dash.
  const todos = resumos.every(sabeSeAbasteceu)
  // No fueling found is a firm zero just when each use is known well enough. One unread or
  // unreturned use is enough to make it a dash.
  if (!abastecimentos) return { rotulo, valor: todos ? '0' : '—' }
  // A count of 2 beside a use with unknown fueling becomes 'ao menos 2'. The summed value treats
  // missing prices as 0, so a total of 0 is turned back into null here; otherwise the headline
  // would print a price of zero instead of saying that it was not informed.
  return {
    rotulo,
    valor: `${todos ? '' : 'ao menos '}${abastecimentos}`,
    apoio: litrosEValor({
      litros,
      valorCentavos: valorCentavos || null,
      valorIncompleto: resumos.some(({ valorIncompleto }) => valorIncompleto),
    }),
  }
}

/**
 * The summaries must already be filtered: the filter and period texts are printed as given and
 * select nothing here.
 */
interface PedidoDosUsos {
  resumos: readonly ResumoDoUso[]
  filtros: string
  marca: MarcaDoPapel
  periodo: string
  /** Quem imprime só lê os abastecimentos que lançou ou fez. */
  soOsSeusAbastecimentos: boolean
  emitidoEm: string
}

export function papelDeUsosDosVeiculos(pedido: PedidoDosUsos): Papel {
  const { resumos, filtros, marca, periodo, soOsSeusAbastecimentos, emitidoEm } = pedido
  // Totals cover the same list that the table prints, so the headline and the rows agree.
  const totais = totaisDosUsos(resumos)
  const { emUso, aguardandoBaixa, minutos } = totais
  return {
    relatorio: 'usos-veiculos',
    titulo: 'Relatório de usos dos veículos',
    identificacao: periodo,
    tituloJanela: `Usos dos veículos ${periodo}`,
    orientacao: 'paisagem',
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: [
      destaquesDoPapel([
        {
          rotulo: 'Usos',
          valor: `${totais.usos}`,
          apoio: [emUso > 0 && `${emUso} em uso`, aguardandoBaixa > 0 && `${aguardandoBaixa} aguardando baixa`]
            .filter(Boolean)
            .join(' · '),
        },
        { rotulo: 'Quilômetros rodados', valor: comMilhares(totais.km) },
        { rotulo: 'Tempo fora', valor: minutos > 0 ? duracaoEmHoras(minutos) : '—' },
        destaqueDosAbastecimentos(resumos),
      ]),
      linhaDosFiltros(filtros),
      secaoDoPapel(
        'Usos do período',
        tabelaDeRegistros(COLUNAS, resumos, 'Nenhum uso neste período com estes filtros.'),
      ),
      soOsSeusAbastecimentos
        ? letraMiuda('Abastecimentos: só os que você lançou ou fez — os dos outros, quem cuida da frota vê.')
        : '',
    ].join(''),
    rodape:
      'Cada linha é um uso: a saída e a volta do mesmo carro. O relatório de cada uso, com a linha do tempo e as assinaturas, sai pelo botão &quot;Relatório&quot; da linha.',
  }
}

/**
 * An approved inspection gives the approver's name, or a blank if there is none. Any status other
 * than 'Aprovada' or 'Reprovada', a missing one included, reads as 'aguardando'.
 */
function quemConfirmou(vistoria: Vistoria | null): string {
  if (!vistoria) return ''
  if (vistoria.status === 'Aprovada') return vistoria.aprovadorNome ?? ''
  return vistoria.status === 'Reprovada' ? 'recusada' : 'aguardando'
}

/**
 * Has three outcomes: 'não lidos', a blank when it cannot be known, and a number that may be 0.
 * The unread case is tested first because sabeSeAbasteceu is false for it too and would turn it
 * into a blank.
 */
function quantosAbastecimentos(resumo: ResumoDoUso): number | string {
  if (!resumo.abastecimentosLidos) return 'não lidos'
  return sabeSeAbasteceu(resumo) ? resumo.abastecimentos.length : ''
}

/** "3/4", como se diz nas telas, abriria como 3 de abril. */
const tanqueNaPlanilha = (vistoria: Vistoria | null): string =>
  typeof vistoria?.combustivelPct === 'number' ? `${numeroBr(vistoria.combustivelPct)}%` : ''

/**
 * The property names are the column titles, so renaming one changes the exported sheet.
 */
export const linhasDaPlanilhaDeUsos = (resumos: readonly ResumoDoUso[]) =>
  resumos.map(resumo => {
    const { uso, litros, valorCentavos, comparacao } = resumo
    const { retirada, devolucao } = uso
    // The ?? fallbacks leave a cell blank for null but keep a real 0, as with a car that did not
    // move. Litres work differently: a sum of 0 is left blank, since it also arises when no
    // fueling states its litres.
    return {
      Uso: resumo.codigo,
      Placa: uso.placa,
      Modelo: uso.modelo,
      Motorista: resumo.motorista,
      Saída: retirada ? dataHoraBr(retirada.em) : '',
      'Km saída': retirada?.km ?? '',
      'Combustível saída': tanqueNaPlanilha(retirada),
      'Pegou com': textoDaEntrega(retirada?.entrega ?? null),
      'Saída confirmada por': quemConfirmou(retirada),
      Volta: devolucao ? dataHoraBr(devolucao.em) : '',
      'Km volta': devolucao?.km ?? '',
      'Combustível volta': tanqueNaPlanilha(devolucao),
      'Deixou com': textoDaEntrega(devolucao?.entrega ?? null),
      'Baixa por': quemConfirmou(devolucao),
      'Km rodados': uso.kmRodado ?? '',
      'Minutos fora': uso.minutos ?? '',
      Abastecimentos: quantosAbastecimentos(resumo),
      Litros: litros > 0 ? numeroBr(litros) : '',
      'Valor (R$)': valorCentavos === null ? '' : centavosParaCsv(valorCentavos),
      'Avarias novas': comparacao?.novas.length ?? '',
      Situação: ROTULOS_DO_USO[uso.estado],
      Atenção: resumo.avisos.join(' | '),
    }
  })
