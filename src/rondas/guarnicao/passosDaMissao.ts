/*
 * Works out, from the stored mission and a person's uid, the list of steps that person sees before
 * leaving and after coming back. Both lists are built alike: the person is found in the crew,
 * their role decides which vehicles they inspect, and the chief gets one more step at the end.
 * Nothing is kept here; whether a step is done is read from the mission each time.
 */
import type { CautelaDaEscolta, Escolta, TripulanteDaEscolta, ViaturaDaEscolta } from '../escolta/tipos'

export interface PassoDaMissao {
  /**
   * Unique within a list: the vehicle's id is appended where a step repeats, as in "vistoria-v1"
   * and "vistoria-v2".
   */
  id: string
  tipo: 'cautela' | 'vistoria' | 'iniciar' | 'devolver' | 'devolucao' | 'encerrar'
  texto: string
  feito: boolean
  veiculoId?: string
  placa?: string
}

type Missao = Pick<Escolta, 'equipe' | 'viaturas' | 'cautelaSaida' | 'cautelaVolta' | 'vistorias'>

export const tripulanteDe = ({ equipe }: Pick<Escolta, 'equipe'>, uid: string): TripulanteDaEscolta | undefined =>
  equipe.find(tripulante => tripulante.uid === uid)

/**
 * Retira e devolve a viatura quem a dirige, ou quem vai nela quando ninguém foi escolhido. O chefe, que responde pela
 * saída, vê todas.
 */
function viaturasDoTripulante(
  { equipe, viaturas }: Pick<Escolta, 'equipe' | 'viaturas'>,
  { veiculoId, papel }: TripulanteDaEscolta,
): ViaturaDaEscolta[] {
  if (papel === 'chefe') return viaturas
  // With a driver in v1, a guard riding there gets an empty list; alone in v2, the same guard gets
  // v2.
  const temMotorista = equipe.some(outro => outro.veiculoId === veiculoId && outro.papel === 'motorista')
  return papel === 'motorista' || !temMotorista ? viaturas.filter(dela => dela.veiculoId === veiculoId) : []
}

const nomeDaViatura = ({ placa, nome }: ViaturaDaEscolta): string => placa || nome

/**
 * Someone outside the crew gets no steps at all. The material is looked up by person and the
 * inspection by vehicle, so one inspection counts as done for everyone who sees that vehicle.
 */
export function passosDaSaida(missao: Missao, uid: string): PassoDaMissao[] {
  const eu = tripulanteDe(missao, uid)
  if (!eu) return []
  const confirmou = !!missao.cautelaSaida[uid]
  return [
    {
      id: 'cautela',
      tipo: 'cautela',
      texto: confirmou ? 'Arma e colete confirmados' : 'Confirmar a arma e o colete',
      feito: confirmou,
    },
    ...viaturasDoTripulante(missao, eu).map(
      (viatura): PassoDaMissao => ({
        id: `vistoria-${viatura.veiculoId}`,
        tipo: 'vistoria',
        texto: `Vistoria da viatura ${nomeDaViatura(viatura)}`,
        feito: !!missao.vistorias[viatura.veiculoId]?.retiradaId,
        veiculoId: viatura.veiculoId,
        placa: viatura.placa,
      }),
    ),
    ...(eu.papel === 'chefe'
      ? [{ id: 'iniciar', tipo: 'iniciar', texto: 'Iniciar a missão', feito: false } as const]
      : []),
  ]
}

/**
 * Mirrors the departure list, but reads cautelaVolta and devolucaoId, so what was done on the way
 * out does not mark the return as done.
 */
export function passosDaVolta(missao: Missao, uid: string): PassoDaMissao[] {
  const eu = tripulanteDe(missao, uid)
  if (!eu) return []
  const devolveu = !!missao.cautelaVolta[uid]
  return [
    {
      id: 'devolver',
      tipo: 'devolver',
      texto: devolveu ? 'Arma e colete devolvidos' : 'Devolver a arma e o colete',
      feito: devolveu,
    },
    ...viaturasDoTripulante(missao, eu).map(
      (viatura): PassoDaMissao => ({
        id: `devolucao-${viatura.veiculoId}`,
        tipo: 'devolucao',
        texto: `Vistoria de devolução da ${nomeDaViatura(viatura)}`,
        feito: !!missao.vistorias[viatura.veiculoId]?.devolucaoId,
        veiculoId: viatura.veiculoId,
        placa: viatura.placa,
      }),
    ),
    ...(eu.papel === 'chefe'
      ? [{ id: 'encerrar', tipo: 'encerrar', texto: 'Encerrar a missão', feito: false } as const]
      : []),
  ]
}

/** O que se lê por baixo do passo do material. */
export function apoioDaCautela(eu: TripulanteDaEscolta, cautela: CautelaDaEscolta | undefined): string {
  if (cautela) return `${cautela.cargas} cargas · toque para corrigir`
  // An empty description falls back to the plain word, so the line never starts or ends blank.
  return `${eu.armaDesc || 'arma'} · ${eu.coleteDesc || 'colete'}`
}
