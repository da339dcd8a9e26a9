/*
 * Rules for reading approval decisions: filtering, grouping, summing up, formatting and exporting
 * to CSV. `EIXOS` is the centre, since filters, groups and labels all take the id and name of a
 * decision from it. `resumoDasDecisoes` turns a list into figures, and `destaquesDasDecisoes`
 * turns those figures into the text used on screen and on paper. The functions keep no state and
 * leave the lists they receive unchanged.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { BOM_UTF8, celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { rotulosDosTipos } from '../caixa/caixa'
import { type DecisaoDeAprovacao, type Desfecho, rotulosDasDecisoes, rotulosDosCanais } from './tipos'

type Decisoes = readonly DecisaoDeAprovacao[]

const NAO_IDENTIFICADO = 'Não identificado'

/** Por onde se filtra e se agrupa: a chave e o rótulo de cada decisão. */
export const EIXOS = {
  // A stored type with no label shows its raw key instead of a blank.
  tipo: ({ tipo }) => ({ id: tipo, nome: rotulosDosTipos[tipo] ?? tipo }),
  decisao: ({ decisao }) => ({ id: decisao, nome: rotulosDasDecisoes[decisao] ?? decisao }),
  // Without a uid the name serves as the id, under a prefix that keeps it apart from uids.
  // Decisions with neither share the id `nome:` and so fall into a single unidentified group.
  pessoa: ({ porUid, porNome }) => ({ id: porUid || `nome:${porNome ?? ''}`, nome: porNome || NAO_IDENTIFICADO }),
  canal: ({ canal }) => ({ id: canal, nome: rotulosDosCanais[canal] ?? canal }),
} satisfies Record<string, (decisao: DecisaoDeAprovacao) => { id: string; nome: string }>

export type Eixo = keyof typeof EIXOS
export type FiltrosDasDecisoes = Partial<Record<Eixo | 'empresa' | 'busca', string>>

/**
 * The exact filters run first and the text search goes over what they leave. A search made only of
 * spaces is trimmed to nothing and filters nothing.
 */
export function filtrarDecisoes(decisoes: Decisoes, filtros: FiltrosDasDecisoes): DecisaoDeAprovacao[] {
  const busca = normalizarTexto(filtros.busca).trim()
  // Fields are joined into one text, where null and undefined become empty. Search and fields pass
  // through the same normalisation, without which they would not compare alike.
  const texto = (d: DecisaoDeAprovacao) =>
    normalizarTexto([d.titulo, d.detalhe, d.contraparte, d.porNome, d.solicitanteNome, d.motivo].join(' '))
  return filtrarPorValores(decisoes, [
    { valor: filtros.empresa, de: ({ empresaId }) => empresaId },
    ...(Object.keys(EIXOS) as Eixo[]).map(eixo => ({
      valor: filtros[eixo],
      de: (d: DecisaoDeAprovacao) => EIXOS[eixo](d).id,
    })),
  ]).filter(decisao => !busca || texto(decisao).includes(busca))
}

export const dataEHoraDaDecisao = ({ em }: DecisaoDeAprovacao): string =>
  `${diaBr(em)} ${horaDoInstante(em)}`.trim() || '—'

/**
 * Picks the unit by size: 0.5 gives "30 min", 30 gives "30,0 h" and 60 gives "2,5 dias". Below one
 * hour the result is at least 1 min, so a decision made at once does not read as zero. Null, NaN
 * and infinite values give a dash.
 */
export function formatarEspera(horas: number | null | undefined): string {
  if (typeof horas !== 'number' || !Number.isFinite(horas)) return '—'
  const umaCasa = (n: number) => n.toFixed(1).replace('.', ',')
  if (horas < 1) return `${Math.max(1, Math.round(horas * 60))} min`
  return horas < 48 ? `${umaCasa(horas)} h` : `${umaCasa(horas / 24)} dias`
}

/**
 * Null means the request has no value and gives a dash; zero is a real value and is formatted as
 * money.
 */
export const valorDaDecisao = ({ valorCentavos }: DecisaoDeAprovacao): string =>
  valorCentavos === null ? '—' : formatarCentavos(valorCentavos)

/**
 * Requests without a value count as zero in the sum.
 */
const somar = (decisoes: Decisoes) => decisoes.reduce((soma, { valorCentavos }) => soma + (valorCentavos ?? 0), 0)
const asQue = (decisoes: Decisoes, qual: string) => decisoes.filter(({ decisao }) => decisao === qual)

/**
 * Largest group first, with ties settled by label. The charts rely on this order to scale their
 * bars by the first group. The label comes from the group's first decision, so a person recorded
 * under two names with one uid appears once.
 */
export const gruposPor = (decisoes: Decisoes, eixo: Eixo) =>
  [...agruparPor(decisoes, decisao => EIXOS[eixo](decisao).id)]
    .map(([chave, suas]) => ({
      chave,
      rotulo: EIXOS[eixo](suas[0]!).nome,
      quantidade: suas.length,
      valorCentavos: somar(suas),
    }))
    .sort((a, b) => b.quantidade - a.quantidade || compararTexto(a.rotulo, b.rotulo))

/**
 * Days with no decisions do not appear. `outras` is what remains, such as first-level approvals
 * and returns: 7 decisions with 4 approved and 1 refused leave 2.
 */
const porDia = (decisoes: Decisoes) =>
  [...agruparPor(decisoes, ({ dia }) => dia)]
    .map(([dia, doDia]) => {
      const aprovadas = asQue(doDia, 'aprovado').length
      const recusadas = asQue(doDia, 'recusado').length
      return { dia, total: doDia.length, aprovadas, recusadas, outras: doDia.length - aprovadas - recusadas }
    })
    .sort((a, b) => a.dia.localeCompare(b.dia))

/**
 * Approved value sums only `aprovado`; adding `nivel1` would count a payment with two signatures
 * twice. The average wait keeps one decimal: 1, 2 and 2 hours give 1.7. Averages and percentages
 * are null when there is nothing to divide by, which also keeps `reduce` from throwing on an empty
 * list.
 */
export function resumoDasDecisoes(decisoes: Decisoes) {
  // Unknown waits are left out instead of counting as zero, which would pull the average down.
  const esperas = decisoes.flatMap(({ esperaHoras }) => (Number.isFinite(esperaHoras) ? esperaHoras! : []))
  // The app's share is measured only over decisions with a known human channel: of 10 decisions, 2
  // by the system and 2 by the app give 2 / 8, or 25%.
  const comCanal = decisoes.filter(({ canal }) => canal !== 'nao-registrado' && canal !== 'sistema')
  const peloApp = comCanal.filter(({ canal }) => canal === 'app')
  // Keyed by the two-digit hour, hence the padding when `porHora` looks up 9 as "09". Hours
  // without decisions become 0, so the array has 24 positions.
  const horas = agruparPor(decisoes, ({ em }) => horaDoInstante(em).slice(0, 2))
  // Starts from the labels and not from the data, so a decision that did not occur still counts as
  // 0.
  const contagens = Object.keys(rotulosDasDecisoes).map(qual => [qual, asQue(decisoes, qual).length])
  return {
    total: decisoes.length,
    porDecisao: Object.fromEntries(contagens) as Record<Desfecho['decisao'], number>,
    aprovadoCentavos: somar(asQue(decisoes, 'aprovado')),
    recusadoCentavos: somar(asQue(decisoes, 'recusado')),
    esperaMediaHoras: esperas.length ? Math.round((esperas.reduce((a, b) => a + b) / esperas.length) * 10) / 10 : null,
    maiorEsperaHoras: esperas.length ? esperas.reduce((a, b) => Math.max(a, b)) : null,
    peloAppPct: comCanal.length ? Math.round((peloApp.length / comCanal.length) * 100) : null,
    porDia: porDia(decisoes),
    porHora: Array.from({ length: 24 }, (_, hora) => horas.get(String(hora).padStart(2, '0'))?.length ?? 0),
  }
}

export type ResumoDasDecisoes = ReturnType<typeof resumoDasDecisoes>

export const GRUPOS_DO_RESUMO = [
  ['pessoa', 'Quem decidiu'],
  ['canal', 'Por onde'],
  ['tipo', 'Por tipo de pedido'],
] as const

/** Os mesmos quatro números na tela e no papel. */
export const destaquesDasDecisoes = ({ total, porDecisao, ...resumo }: ResumoDasDecisoes) => [
  {
    rotulo: 'Decisões',
    valor: String(total),
    apoio: `${porDecisao.aprovado} aprovadas · ${porDecisao.recusado} recusadas · ${porDecisao.devolvido} devolvidas`,
  },
  {
    rotulo: 'Valor aprovado',
    valor: formatarCentavos(resumo.aprovadoCentavos),
    apoio: resumo.recusadoCentavos ? `${formatarCentavos(resumo.recusadoCentavos)} recusados` : null,
  },
  {
    rotulo: 'Espera média na fila',
    valor: formatarEspera(resumo.esperaMediaHoras),
    apoio: resumo.maiorEsperaHoras === null ? null : `a maior: ${formatarEspera(resumo.maiorEsperaHoras)}`,
  },
  {
    rotulo: 'Pelo aplicativo',
    valor: resumo.peloAppPct === null ? '—' : `${resumo.peloAppPct}%`,
    apoio: 'das decisões com canal registrado',
  },
]

/**
 * Uses semicolons between cells because the amounts may carry a decimal comma, and puts the UTF-8
 * mark at the start of the text.
 */
export function csvDasDecisoes(decisoes: Decisoes, nomeDaEmpresa: (id: string) => string): string {
  // The order of the keys is the order of the columns, and the keys themselves are the header, so
  // a new column needs just one entry here.
  const colunas: Record<string, (decisao: DecisaoDeAprovacao) => unknown> = {
    'Data e hora': dataEHoraDaDecisao,
    Tipo: d => EIXOS.tipo(d).nome,
    Pedido: d => d.titulo,
    'Quem recebe': d => d.contraparte,
    Empresa: d => nomeDaEmpresa(d.empresaId),
    'Valor (R$)': d => (d.valorCentavos === null ? '' : centavosParaCsv(d.valorCentavos)),
    Decisão: d => EIXOS.decisao(d).nome,
    'Quem decidiu': d => d.porNome,
    'Por onde': d => EIXOS.canal(d).nome,
    Espera: d => formatarEspera(d.esperaHoras),
    'Quem pediu': d => d.solicitanteNome,
    Motivo: d => d.motivo,
  }
  const linhas = [Object.keys(colunas), ...decisoes.map(decisao => Object.values(colunas).map(de => de(decisao)))]
  return BOM_UTF8 + linhas.map(celulas => celulas.map(celulaCsv).join(';')).join('\n')
}

/**
 * Compares the ISO instants as text, which for UTC times of the same format is also their order in
 * time. `toSorted` returns a new array, so the caller's list keeps its order.
 */
export const asMaisNovasPrimeiro = (decisoes: Decisoes): DecisaoDeAprovacao[] =>
  decisoes.toSorted((a, b) => b.em.localeCompare(a.em))
