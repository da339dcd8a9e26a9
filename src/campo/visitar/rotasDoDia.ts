import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import type { Posto } from '@/escalas/tipos'
import { lerRotaDeVisita } from './leitura'
import {
  type ExecucaoVisita,
  fotosFaltando,
  osDe,
  type ParadaDaRota,
  type RotaDeVisita,
  rotaNoDia,
  situacaoDaExecucaoVisita,
  visitaCompleta,
} from './visitaEstado'
import { kmDaRota } from './visitaFrota'

export interface RotaDoDia {
  rota: RotaDeVisita
  execucao: ExecucaoVisita | null
  /** Quem a devia fazer está de férias ou ausente: não a deixou por fazer, e alguém tem de a passar a outra pessoa. */
  semQuemAFaca?: true
}

const porInicio = (a: ExecucaoVisita, b: ExecucaoVisita): number =>
  Number(a.iniciadaEm > b.iniciadaEm) - Number(a.iniciadaEm < b.iniciadaEm)

/**
 * A que já começou guarda o mínimo que então se combinou, e os postos das visitas dela, ainda que a base os mude a meio: o que
 * deixasse de se ver ficaria por visitar, e a rota não se podia concluir.
 */
export function comOCombinado({ rota, execucao }: RotaDoDia): RotaDoDia {
  if (!execucao) return { rota, execucao }
  const { permanenciaMinMin, visitas, status } = execucao
  const contam = new Set(visitas.map(({ postoId }) => postoId))
  // O posto acrescentado a meio ainda não tem visita; na que já acabou, seria um que nunca esteve nela.
  const daRota = rota.paradas.filter(({ postoId }) => status === 'em_andamento' || contam.has(postoId))
  const tem = new Set(daRota.map(({ postoId }) => postoId))
  const tiradas = osDe(execucao.paradas).filter(({ postoId }) => contam.has(postoId) && !tem.has(postoId))
  return { execucao, rota: { ...rota, permanenciaMinMin, paradas: [...daRota, ...tiradas] } }
}

/**
 * As rotas de hoje, cada uma com a última vez em que se fez, e antes delas as de outros dias que ainda não acabaram: a que
 * começou às 22h continua à meia-noite, e a recusada pela base, na manhã seguinte.
 */
export function rotasDoDia(
  rotas: readonly RotaDeVisita[],
  execucoes: readonly ExecucaoVisita[],
  dia: Dia,
): RotaDoDia[] {
  const porId = mapaPorId(rotas)
  const daExecucao = (execucao: ExecucaoVisita): RotaDoDia => ({
    execucao,
    rota:
      porId.get(execucao.rotaId) ??
      lerRotaDeVisita(
        { nome: execucao.rotaNome, supervisorNome: execucao.supervisorNome, paradas: execucao.paradas },
        execucao.rotaId,
      ),
  })
  const emOrdem = execucoes.toSorted(porInicio)
  const ultimaDeHoje = new Map(emOrdem.filter(({ data }) => data === dia).map(feita => [feita.rotaId, feita]))
  // Também a de hoje que outra pessoa, ou outro telefone, começou de novo: o que se fez nela não fica escondido.
  const abertas = emOrdem.filter(
    execucao =>
      execucao.data <= dia &&
      execucao !== ultimaDeHoje.get(execucao.rotaId) &&
      (execucao.status === 'em_andamento' || execucao.status === 'aguardando_aprovacao'),
  )
  const previstas = rotas
    .filter(rota => rotaNoDia(rota, dia) || ultimaDeHoje.has(rota.id))
    .sort((a, b) => a.horaInicio.localeCompare(b.horaInicio) || a.nome.localeCompare(b.nome))
    .map(rota => ({ rota, execucao: ultimaDeHoje.get(rota.id) ?? null }))
  const semRota = [...ultimaDeHoje.values()].filter(({ rotaId }) => !porId.has(rotaId))
  return [...abertas.map(daExecucao), ...previstas, ...semRota.map(daExecucao)].map(comOCombinado)
}

/** Ninguém vai ao posto que já fechou, salvo se a rota começou com ele. A que só tinha desses não se faz. */
export function semPostosFechados(doDia: readonly RotaDoDia[], postos: readonly Posto[], dia: Dia): RotaDoDia[] {
  const fechados = new Set(postos.filter(posto => !abertoNoDia(posto, dia)).map(({ id }) => id))
  return doDia
    .map(({ rota, execucao }) => {
      const comecou = new Set(execucao?.visitas.map(({ postoId }) => postoId))
      const paradas = rota.paradas.filter(({ postoId }) => !fechados.has(postoId) || comecou.has(postoId))
      return { execucao, rota: paradas.length < rota.paradas.length ? { ...rota, paradas } : rota }
    })
    .filter(({ rota, execucao }) => execucao || rota.paradas.length)
}

/** A cerca pode ter sido acertada depois de a rota se marcar: pela de então, quem está no posto não começava a visita. */
function comoEstaOPosto(parada: ParadaDaRota, posto: Pick<Posto, 'nome' | 'geo'> | undefined): ParadaDaRota {
  if (!posto) return parada
  const { lat, lng, raioM } = posto.geo ?? parada
  return { ...parada, postoNome: posto.nome || parada.postoNome, lat, lng, raioM }
}

export function comOsPostosDeHoje(doDia: readonly RotaDoDia[], postos: readonly Posto[]): RotaDoDia[] {
  const porId = mapaPorId(postos)
  return doDia.map(({ rota, execucao }) => {
    const tem = new Set(rota.paradas.map(({ postoId }) => postoId))
    // Acrescentado a meio, e tirado depois de alguém lá ir: só o cadastro ainda sabe onde fica.
    const visitados = osDe(execucao?.visitas).filter(({ postoId }) => !tem.has(postoId))
    const paradas = [
      ...rota.paradas,
      ...visitados.map(({ postoId }, i): ParadaDaRota => {
        const clienteId = porId.get(postoId)?.clienteId || null
        const semLugar = { postoNome: 'Posto', clienteNome: null, lat: Number.NaN, lng: Number.NaN, raioM: 100 }
        return { ...semLugar, postoId, clienteId, ordem: rota.paradas.length + i + 1 }
      }),
    ]
    return {
      execucao,
      rota: { ...rota, paradas: paradas.map(parada => comoEstaOPosto(parada, porId.get(parada.postoId))) },
    }
  })
}

/** A que a base recusou encerrar noutro dia recomeça nessa hora: a noite no meio não se passou em rota. */
function desdeQuandoCorre({ data, iniciadaEm, encerramento, encerramentosAnteriores }: ExecucaoVisita): number | null {
  const pedidos = [...osDe(encerramentosAnteriores), ...(encerramento ? [encerramento] : [])]
  const recusado = pedidos.findLast(({ decisao }) => decisao === 'recusada')?.decididoEm
  return paraMs(recusado && diaNoFuso(recusado) > data ? recusado : iniciadaEm)
}

export function numerosDoDia(execucoes: readonly ExecucaoVisita[], agora: number) {
  const visitas = execucoes.flatMap(execucao => execucao.visitas)
  const fotos = somaDe(visitas, ({ obrigacoes }) => obrigacoes.length)
  const completos = visitas.filter(visitaCompleta).length
  const fotosFeitas = fotos - somaDe(visitas, fotosFaltando)
  return {
    postos: visitas.length,
    completos,
    fotos,
    fotosFeitas,
    km: somaDe(execucoes, kmDaRota),
    minutos: Math.round(
      somaDe(execucoes, execucao => {
        const inicio = desdeQuandoCorre(execucao)
        return inicio === null ? 0 : Math.max(0, (paraMs(execucao.finalizadaEm) ?? agora) - inicio)
      }) / 60_000,
    ),
    tudoFeito:
      completos === visitas.length &&
      fotosFeitas === fotos &&
      execucoes.every(execucao => situacaoDaExecucaoVisita(execucao) === 'concluida'),
  }
}
