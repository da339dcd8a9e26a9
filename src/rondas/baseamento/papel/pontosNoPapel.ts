/*
 * Builds the HTML row of chips that shows how an execution dealt with its points, followed by a
 * line naming the ones left out and a legend. chipsDosPontos has two readings: given a coverage
 * map it judges each point by the state in that map, otherwise it matches the passages to the
 * points by id. Both readings end in fileira, which puts the pieces together. An empty string
 * comes back when there is nothing to show, so callers can concatenate the result directly.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { escaparHtml } from '@/data/papel/html'
import { confirmacaoDoPonto } from '../../acompanhar/confirmacaoDoPonto'
import type { ExecucaoRonda, PontoDeRonda } from '../../tipos'
import { type CoberturaDoPonto, estaCoberto } from '../vereditoDaJanela'

type Ponto = Pick<PontoDeRonda, 'id' | 'nome'> & Partial<Pick<PontoDeRonda, 'ordem'>>

/**
 * toSorted works on a copy, so the caller's list keeps its order. A point without ordem sorts as
 * 0, and ties stay in the order they came.
 */
const pelaOrdem = (pontos: readonly Ponto[]): Ponto[] => pontos.toSorted((a, b) => (a.ordem ?? 0) - (b.ordem ?? 0))
const comNumero = ({ ordem, nome }: Ponto): string => (typeof ordem === 'number' ? `${ordem}. ${nome}` : nome)
const chip = (classe: string, dica: string, texto: string): string =>
  `<span class="chip ${classe}" title="${escaparHtml(dica)}">${escaparHtml(texto)}</span>`
/**
 * faltam is escaped here and must arrive as plain text; legenda is inserted as it is, so pass only
 * markup-ready text.
 */
const fileira = (chips: readonly string[], faltam: string, legenda: string): string =>
  `<div class="chips">${chips.join('')}</div>${faltam ? `<p class="faltam">${escaparHtml(faltam)}</p>` : ''}<p class="legenda">${legenda}</p>`

const COBERTURA: Readonly<Record<CoberturaDoPonto, [classe: string, marca: string, palavra: string]>> = {
  'no-ponto': ['verde', '✓', 'permaneceu'],
  'alternativa-coberta': ['verde-claro', '✓', 'coberto pela alternativa'],
  'nao-coberto': ['laranja', '!', 'não coberto'],
  'sem-janela': ['', '', ''],
}

function chipsDaCobertura(pontos: readonly Ponto[], cobertura: ReadonlyMap<string, CoberturaDoPonto>): string {
  const doDia = pelaOrdem(pontos).flatMap(ponto => {
    // A point absent from the map counts as 'sem-janela' and gets no chip: it was not asked for,
    // so it must not show up as uncovered.
    const estado = cobertura.get(ponto.id) ?? 'sem-janela'
    return estado === 'sem-janela' ? [] : { ponto, estado }
  })
  if (!doDia.length) return ''
  const descobertos = doDia.filter(({ estado }) => !estaCoberto(estado)).map(({ ponto }) => ponto.nome)
  return fileira(
    doDia.map(({ ponto, estado }) => {
      const [classe, marca, palavra] = COBERTURA[estado]
      return chip(classe, `${ponto.nome} — ${palavra}`, `${marca} ${ponto.nome} ${palavra}`)
    }),
    descobertos.length ? `! Sem cobertura no período: ${descobertos.join(' · ')}` : '',
    'Ponto base: cobra PERMANECER, não passar — o minuto a minuto está no quadro do ponto base',
  )
}

const VIAS = { qr: ' QR', nfc: ' NFC' } as const

/** Os pontos na ordem em que se verificaram, e depois os que ficaram por verificar. */
export function chipsDosPontos(
  pontos: readonly Ponto[],
  { passagens }: Pick<ExecucaoRonda, 'passagens'>,
  cobertura?: ReadonlyMap<string, CoberturaDoPonto>,
): string {
  if (!pontos.length) return ''
  if (cobertura) return chipsDaCobertura(pontos, cobertura)
  const porId = new Map(pontos.map(ponto => [ponto.id, ponto]))
  // Sorted by the instant of the reading, not by ordem. A passage whose checkpointId is not among
  // the points is dropped.
  const feitas = (passagens ?? [])
    .toSorted((a, b) => (a.em < b.em ? -1 : Number(a.em > b.em)))
    .flatMap(passagem => {
      const ponto = porId.get(passagem.checkpointId)
      return ponto ? { ponto, passagem } : []
    })
  // A point read twice keeps two green chips, but the set holds it once; only ids missing from the
  // set go on to the grey chips and the closing sentence.
  const verificados = new Set(feitas.map(({ ponto }) => ponto.id))
  const faltam = pelaOrdem(pontos.filter(({ id }) => !verificados.has(id)))
  return fileira(
    [
      ...feitas.map(({ ponto, passagem }) => {
        const { via, em, fotoId } = passagem
        const como = via ? ` — ${confirmacaoDoPonto(passagem)}` : ''
        const hora = `${horaDoInstante(em)}${via ? VIAS[via] : ''}`
        const numero = typeof ponto.ordem === 'number' ? `${ponto.ordem} ` : ''
        return chip('verde', `${comNumero(ponto)}${como}${fotoId ? ' · com foto' : ''}`, numero + hora)
      }),
      ...faltam.map(ponto => chip('cinza', comNumero(ponto), `${ponto.ordem ?? ''} —`.trim())),
    ],
    faltam.length ? `○ Não verificados: ${faltam.map(comNumero).join(' · ')}` : '',
    'Na ordem em que foram verificados · horário de cada leitura de GPS/QR',
  )
}
