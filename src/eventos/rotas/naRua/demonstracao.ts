/*
 * Builds the example night rounds: two routes over the active houses that have a place on the map,
 * one run for each, and the photos of the tasks done in them. The generator takes the houses
 * stored by the 'eventos' part, which is why that part must come first, and turns slices of them
 * into routes. Each route is then walked by a simulated clock that produces arrivals, exits, tasks
 * and trail from a list of minutes. The same closing rule as in the real round decides whether a
 * run has ended.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { fimDoDiaNoFuso, paraISO } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA, type QuemEntra } from '@/data/demonstracao/quemEntra'
import { instanteDaHora } from '../../noite/horasDaNoite'
import type { LocalDeEvento, RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota, FotoDaRota, PassagemDaRota } from '../../tiposDaNoite'
import { fimDaRota } from './andamento'
import { noiteDeAgora } from './rotasDaNoite'

const MINUTO_MS = 60_000
const ENTRE_CASAS = 20
const TAREFAS = ['Equipe na porta e uniformizada', 'Saída de emergência livre']

interface Plano {
  numero: number
  nome: string
  quem: QuemEntra
  casas: readonly LocalDeEvento[]
}

/**
 * Starting thirty days back and repeating on all seven weekdays, the route is valid both tonight
 * and on the night before, where the runs are placed. There are three expected times, so a plan
 * should not bring more than three houses.
 */
const rotaDe = ({ numero, nome, quem, casas }: Plano, hoje: Dia): RotaDaNoite => ({
  id: `rota-da-noite-${numero}`,
  nome,
  supervisorUid: quem.uid,
  supervisorNome: quem.nome,
  data: somarDias(hoje, -30),
  diasSemana: [0, 1, 2, 3, 4, 5, 6],
  horaInicio: '22:00',
  permanenciaMinMin: 15,
  paradas: casas.map(({ id, nome: localNome, geo }, i) => ({
    localId: id,
    localNome,
    lat: geo?.lat ?? null,
    lng: geo?.lng ?? null,
    horaPrevista: ['22:15', '23:00', '23:45'][i],
  })),
  obrigacoes: TAREFAS,
  status: 'Ativa',
})

/** Uma passagem por cada casa, na ordem; `minutos` diz quanto ele ficou, e nulo, que ainda está lá. */
function execucaoDe(
  rota: RotaDaNoite,
  data: Dia,
  inicio: number,
  minutos: readonly (number | null)[],
): DocumentoDeExemplo[] {
  const id = `${rota.id}-${data}`
  const fotos: FotoDaRota[] = []
  let agora = inicio
  const passagens = rota.paradas.map(({ localId }, i): PassagemDaRota => {
    // Three cases: a number is a finished stay, null is a stay still going on, and undefined, past
    // the end of the list, is a house not reached, which leaves the clock where it was. From 22:00
    // with 25, 9 and 18, he arrives at 22:20, 23:05 and 23:34 and leaves at 22:45, 23:14 and
    // 23:52.
    const ficou = minutos[i]
    const passou = ficou !== undefined
    if (passou) agora += ENTRE_CASAS * MINUTO_MS
    const chegada = agora
    if (ficou) agora += ficou * MINUTO_MS
    const tarefas = TAREFAS.map((nome, t) => {
      // Na parada que deixou cedo, só fez a primeira.
      const feita = passou && (t === 0 || (ficou ?? 0) >= 15)
      if (!feita) return { nome, feitaEm: null, fotoId: null }
      const em = paraISO(chegada + (t + 1) * 2 * MINUTO_MS)
      const fotoId = `${id}-${localId}-${t}`
      const dataUrl = `data:image/png;base64,${Buffer.from(fotoDeExemplo(fotoId)).toString('base64')}`
      fotos.push({ id: fotoId, execucaoId: id, localId, dataUrl, em, porNome: rota.supervisorNome })
      return { nome, feitaEm: em, fotoId }
    })
    return {
      localId,
      chegadaEm: passou ? paraISO(chegada) : null,
      saidaEm: ficou ? paraISO(agora) : null,
      tarefas,
      achados:
        i === 0
          ? [{ texto: 'Rádio da porta sem bateria reserva.', fotoId: null, em: paraISO(chegada + MINUTO_MS) }]
          : [],
    }
  })
  // One point per arrival is enough for a trail. It keeps the order of the stops, so its last
  // point also serves as the last known position.
  const trilha = passagens.flatMap(({ localId, chegadaEm }) => {
    const parada = rota.paradas.find(p => p.localId === localId)
    return chegadaEm && parada?.lat && parada.lng ? [{ lat: parada.lat, lng: parada.lng, em: chegadaEm }] : []
  })
  const execucao: ExecucaoDaRota = {
    id,
    rotaId: rota.id,
    rotaNome: rota.nome,
    supervisorUid: rota.supervisorUid,
    supervisorNome: rota.supervisorNome,
    data,
    iniciadaEm: paraISO(inicio),
    finalizadaEm: fimDaRota(passagens),
    passagens,
    trilha,
    ultimaPosicao: trilha.at(-1),
    locaisIds: rota.paradas.map(({ localId }) => localId),
  }
  return [documento('eventos_rotas_execucoes', execucao), ...fotos.map(foto => documento('eventos_rota_fotos', foto))]
}

/** A do supervisor se fez na noite anterior, e espera por ele hoje; a da coordenação está na rua a qualquer hora. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos'],
  gerar(hoje, acervo) {
    const casas = acervo<LocalDeEvento>('eventos_locais').filter(({ geo, status }) => geo && status === 'Ativo')
    const centro = rotaDe(
      { numero: 1, nome: 'Casas do centro', quem: QUEM_ENTRA.supervisor, casas: casas.slice(0, 3) },
      hoje,
    )
    const orla = rotaDe(
      { numero: 2, nome: 'Casas da orla', quem: QUEM_ENTRA.operacoes, casas: casas.slice(3, 6) },
      hoje,
    )
    // Capped at the end of the given day, so that no instant of the open run falls after it.
    const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
    const estaNoite = noiteDeAgora(agora)
    // Counted from the night and not from the calendar day: before six in the morning the current
    // night still carries yesterday's date. The open run starts 55 minutes ago: arrival 35 minutes
    // ago, exit 28 minutes ago, and the second house entered 8 minutes ago.
    const anterior = somarDias(estaNoite, -1)
    return [
      documento('eventos_rotas', centro),
      documento('eventos_rotas', orla),
      ...execucaoDe(centro, anterior, instanteDaHora(anterior, '22:00')!, [25, 9, 18]),
      ...execucaoDe(orla, estaNoite, agora - 55 * MINUTO_MS, [7, null]),
    ]
  },
}
