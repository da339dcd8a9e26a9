/*
 * Turns the mission's places and the vehicle's last position into marks ready for the map, leaving
 * out what has no position.
 */
import type { LugarDaEscolta } from '../escolta/tipos'
import type { EscoltaParaOCliente } from './acompanharEscolta'
import { quandoFoi } from './tempos'

export interface MarcaNoMapa {
  lat: number
  lng: number
  letra: string
  cor: string
  dica: string
}

/**
 * Returns a list so that a place without coordinates spreads into nothing. It compares with null
 * because 0 is a valid coordinate.
 */
const marcaDoLugar = ({ lat, lng, nome, endereco }: LugarDaEscolta, letra: string, oQue: string): MarcaNoMapa[] =>
  lat === null || lng === null ? [] : [{ lat, lng, letra, cor: 'bg-slate-600', dica: `${oQue}: ${nome || endereco}` }]

export const marcasDaEscolta = ({
  origem,
  destino,
  posicao,
}: Pick<EscoltaParaOCliente, 'origem' | 'destino' | 'posicao'>): MarcaNoMapa[] => [
  ...marcaDoLugar(origem, 'A', 'Origem'),
  ...marcaDoLugar(destino, 'B', 'Destino'),
  ...(posicao ? [{ ...posicao, letra: '●', cor: 'bg-emerald-700', dica: `Viatura às ${quandoFoi(posicao.em)}` }] : []),
]
