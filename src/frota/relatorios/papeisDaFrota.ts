/*
 * Turns figures that were already calculated into two printable papers: the fleet over a period
 * and the usage per driver. Nothing is measured here; the panel and the usage arrive ready in the
 * request, and column definitions turn each row into cells that are joined into the body. Both
 * papers share the heading, the per-person table and the alert list, so the same person reads the
 * same on either. Cells return HTML that goes into the table as it is, so text from the records
 * has to be escaped in the cell itself. A null figure prints as a dash or a word, keeping
 * "unknown" apart from zero.
 */
import type { Periodo } from '@/data/calendario/dias'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { destaquesDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, linhaDosFiltros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { type AlertaDaFrota, emKmPorLitro } from '../abastecer/consumo'
import { comMilhares } from '../regras/valores'
import type { CarroNoRanking, PainelDaFrota } from './painelDaFrota'
import {
  abasteceu,
  comSinalDeMais,
  emKm,
  emLitros,
  emReaisPorKm,
  litrosDaPessoa,
  NOTA_DA_ESTIMATIVA,
  ROTULOS_DA_BASE,
  reembolsosDaPessoa,
  textoDeConsumo,
} from './textos'
import type { BaseDoConsumo, TrechoDeUso, UsoDaPessoa, UsoPorPessoa } from './usoPorPessoa'

/**
 * The period must be the one that uso was calculated for: the heading prints these dates and
 * nothing here filters the rows by them.
 */
interface PedidoDoPapel extends Periodo {
  marca: MarcaDoPapel
  emitidoEm: string
  uso: UsoPorPessoa
}

/**
 * Builds the part of the paper that does not depend on the body. The period goes into the window
 * title too, as in "Relatório da frota 01/05/2026 a 31/05/2026", so two months of the same report
 * can be told apart. The "as const" keeps the density as a literal type, which would otherwise
 * widen to string once the object is spread.
 */
const cabecalho = (titulo: string, { de, ate, marca, emitidoEm }: PedidoDoPapel) => {
  const identificacao = `${diaBr(de)} a ${diaBr(ate)}`
  return {
    titulo,
    identificacao,
    tituloJanela: `${titulo} ${identificacao}`,
    marca,
    emitidoEm,
    densidade: 'compacta' as const,
  }
}

const direita = { alinhamento: 'direita' } as const

const COLUNAS_DAS_PESSOAS: readonly ColunaDeRegistros<UsoDaPessoa>[] = [
  { cabecalho: 'Pessoa', celula: ({ nome }) => escaparHtml(nome) },
  { cabecalho: 'Km', ...direita, celula: ({ km }) => comMilhares(km) },
  { cabecalho: 'Litros (estim.)', ...direita, celula: pessoa => escaparHtml(litrosDaPessoa(pessoa)) },
  {
    cabecalho: 'Custo (estim.)',
    ...direita,
    // A null cost means it could not be estimated, and a plain zero would read as free use.
    celula: ({ custoEstimadoCentavos: custo }) => (custo === null ? '—' : dinheiroDoPapel(custo)),
  },
  { cabecalho: 'Abasteceu', celula: pessoa => escaparHtml(abasteceu(pessoa)) },
  { cabecalho: 'Reembolsos', celula: pessoa => escaparHtml(reembolsosDaPessoa(pessoa)) },
]

const tabelaDeUsoPorPessoa = (pessoas: readonly UsoDaPessoa[]): string =>
  tabelaDeRegistros(COLUNAS_DAS_PESSOAS, pessoas, 'Nenhuma vistoria com km no período para atribuir o uso.')

/**
 * Spending and cost per km have different scopes. With R$ 480,00 of fuel, R$ 80,00 of finished
 * maintenance and 400 km, the row shows R$ 480,00 beside R$ 1,40/km, not R$ 1,20; the note under
 * the table tells the reader so.
 */
const COLUNAS_DOS_CARROS: readonly ColunaDeRegistros<CarroNoRanking>[] = [
  { cabecalho: 'Veículo', celula: ({ placa, modelo }) => escaparHtml([placa, modelo].filter(Boolean).join(' · ')) },
  { cabecalho: 'Km', ...direita, celula: ({ km }) => comMilhares(km) },
  { cabecalho: 'Litros', ...direita, celula: ({ litros }) => escaparHtml(emLitros(litros)) },
  { cabecalho: 'Gasto', ...direita, celula: ({ gastoCentavos }) => dinheiroDoPapel(gastoCentavos) },
  { cabecalho: 'Custo/km', ...direita, celula: ({ centavosPorKm }) => emReaisPorKm(centavosPorKm) },
  { cabecalho: 'Previsto × real', celula: ({ previsto }) => escaparHtml(textoDeConsumo(previsto)) },
  { cabecalho: 'Avarias', alinhamento: 'centro', celula: ({ avarias }) => `${avarias}` },
]

/**
 * Joins the time and the odometer reading of one end of a stretch, so the difference between the
 * two cells of a row gives its km.
 */
const pontaDoTrecho = (em: string, km: number) => escaparHtml(`${dataHoraBr(em)} · ${emKm(km)}`)
const COLUNAS_SEM_DONO: readonly ColunaDeRegistros<TrechoDeUso>[] = [
  { cabecalho: 'Veículo', celula: ({ placa }) => escaparHtml(placa || '—') },
  { cabecalho: 'De', celula: ({ deEm, kmInicial }) => pontaDoTrecho(deEm, kmInicial) },
  { cabecalho: 'Até', celula: ({ ateEm, kmFinal }) => pontaDoTrecho(ateEm, kmFinal) },
  { cabecalho: 'Km', ...direita, celula: ({ km }) => comMilhares(km) },
]

/**
 * Alerts keep the order they arrive in and weight only changes the type: 'forte' goes in bold. The
 * text is escaped before the tag is put around it, since the reverse would print the tag. An empty
 * list still yields a sentence, so the section never looks cut off.
 */
const listaDeAlertas = (alertas: readonly AlertaDaFrota[]): string =>
  alertas.length
    ? `<ul>${alertas
        .map(({ peso, texto }) => `<li>${peso === 'forte' ? `<b>${escaparHtml(texto)}</b>` : escaparHtml(texto)}</li>`)
        .join('')}</ul>`
    : '<p>Nada a conferir.</p>'

/**
 * Null days stand for a car with no inspection to count from, which is not the same as 0 days.
 */
const COLUNAS_SEM_VISTORIA: readonly ColunaDeRegistros<PainelDaFrota['semVistoria'][number]>[] = [
  { cabecalho: 'Veículo', celula: ({ placa }) => escaparHtml(placa) },
  { cabecalho: 'Dias sem vistoria', ...direita, celula: ({ dias }) => (dias === null ? 'nunca' : `${dias}`) },
]

/**
 * Tells an empty result caused by the filters from a fleet with no cars.
 */
export const semCarros = (filtros: string): string =>
  filtros ? 'Nenhum veículo com estes filtros.' : 'Nenhum veículo ainda.'

/**
 * Assembles the sections in reading order, from totals to things to check. When no car could be
 * measured, previsto.medidos is 0 and the expected-versus-real highlight shows a dash instead of a
 * difference of zero. The unowned km and missing inspection sections disappear when empty, which
 * is why their tables get an empty string as the no-rows message. Usage alerts come before the
 * panel's.
 */
export function papelDaFrotaNoPeriodo(pedido: PedidoDoPapel & { filtros: string; painel: PainelDaFrota }): Papel {
  const { painel, uso, filtros } = pedido
  const { previsto, consumoMedio, semVistoria } = painel
  return {
    ...cabecalho('Relatório da frota', pedido),
    relatorio: 'frota-periodo',
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Km rodados', valor: comMilhares(painel.kmNoPeriodo) },
        { rotulo: 'Combustível', valor: emLitros(painel.litros), apoio: dinheiroDoPapel(painel.gastoCentavos) },
        {
          rotulo: 'Consumo médio',
          valor: consumoMedio === null ? '—' : emKmPorLitro(consumoMedio),
          apoio: emReaisPorKm(painel.centavosPorKm),
        },
        {
          rotulo: 'Previsto × real',
          valor: previsto.medidos ? comSinalDeMais(previsto.diferencaLitros, emLitros(previsto.diferencaLitros)) : '—',
          apoio: previsto.medidos
            ? comSinalDeMais(previsto.diferencaCentavos, dinheiroDoPapel(previsto.diferencaCentavos))
            : 'nenhum carro medido',
        },
      ]),
      linhaDosFiltros(filtros),
      secaoDoPapel(
        'Carro a carro',
        tabelaDeRegistros(COLUNAS_DOS_CARROS, painel.ranking, semCarros(filtros)) +
          notaDoPapel('O gasto é o do combustível; o custo por km soma a ele a manutenção concluída no período.'),
      ),
      secaoDoPapel(
        'Uso por motorista (estimado)',
        tabelaDeUsoPorPessoa(uso.pessoas) + notaDoPapel(escaparHtml(NOTA_DA_ESTIMATIVA)),
      ),
      uso.semDono.length ? secaoDoPapel('Km sem dono', tabelaDeRegistros(COLUNAS_SEM_DONO, uso.semDono, '')) : '',
      secaoDoPapel('Alertas para conferir', listaDeAlertas([...uso.alertas, ...painel.alertas])),
      semVistoria.length
        ? secaoDoPapel('Sem vistoria recente', tabelaDeRegistros(COLUNAS_SEM_VISTORIA, semVistoria, ''))
        : '',
    ].join(''),
    rodape: 'Alertas são para conferir, nunca acusação. Consumo medido de tanque cheio a tanque cheio.',
  }
}

/**
 * One basis of the estimate flattened with its owner's name, because the table below has a row per
 * basis and not per person.
 */
interface BaseDaPessoa extends BaseDoConsumo {
  nome: string
}

const COLUNAS_DAS_BASES: readonly ColunaDeRegistros<BaseDaPessoa>[] = [
  { cabecalho: 'Pessoa', celula: ({ nome }) => escaparHtml(nome) },
  { cabecalho: 'Veículo', celula: ({ placa }) => escaparHtml(placa || '—') },
  { cabecalho: 'Km', ...direita, celula: ({ km }) => comMilhares(km) },
  {
    cabecalho: 'Consumo usado',
    ...direita,
    // Without a consumption figure, the km of this row could not be turned into litres.
    celula: ({ kmPorLitro }) => (kmPorLitro === null ? '—' : emKmPorLitro(kmPorLitro)),
  },
  { cabecalho: 'Base', celula: ({ base }) => ROTULOS_DA_BASE[base] },
  {
    cabecalho: 'R$/L',
    ...direita,
    celula: ({ precoCentavosPorLitro: preco }) => (preco === null ? '—' : dinheiroDoPapel(preco)),
  },
]

/**
 * Shows the usage per person and then the figures behind the estimate, so that a reader can redo
 * the sum: 70 km at 10 km/L and R$ 6,00 a litre give 7 L and R$ 42,00. Km without an owner stay
 * out of the attributed total and have their own highlight.
 */
export function papelDoUsoPorMotorista(pedido: PedidoDoPapel): Papel {
  const { pessoas, semDono, kmSemDono, alertas } = pedido.uso
  // Someone with two bases gets two rows and someone with none gets no row, so this list can be
  // empty while pessoas is not.
  const bases = pessoas.flatMap(pessoa => pessoa.bases.map(base => ({ ...base, nome: pessoa.nome })))
  return {
    ...cabecalho('Uso da frota por motorista', pedido),
    relatorio: 'frota-uso-motorista',
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Pessoas', valor: `${pessoas.length}` },
        { rotulo: 'Km atribuídos', valor: comMilhares(somaDe(pessoas, ({ km }) => km)) },
        {
          rotulo: 'Km sem dono',
          valor: comMilhares(kmSemDono),
          apoio: semDono.length ? `${semDono.length} trecho(s)` : 'nenhum',
        },
        {
          rotulo: 'Reembolsos',
          valor: dinheiroDoPapel(somaDe(pessoas, ({ reembolsosCentavos }) => reembolsosCentavos)),
        },
      ]),
      secaoDoPapel('Por pessoa', tabelaDeUsoPorPessoa(pessoas)),
      secaoDoPapel(
        'Como foi estimado',
        notaDoPapel(escaparHtml(NOTA_DA_ESTIMATIVA)) +
          (bases.length ? tabelaDeRegistros(COLUNAS_DAS_BASES, bases, '') : ''),
      ),
      alertas.length ? secaoDoPapel('Km sem dono — para conferir', listaDeAlertas(alertas)) : '',
    ].join(''),
    rodape:
      'Litros e custo por pessoa são estimativas a partir das vistorias e do consumo do carro — servem para conferir, não para descontar.',
  }
}
