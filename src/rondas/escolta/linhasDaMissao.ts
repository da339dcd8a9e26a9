/*
 * Turns a mission into label and value pairs in a fixed order, writing each value as text and
 * dropping the pairs left empty.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { formatarDistancia } from '@/data/mapa/rastro'
import type { Escolta, LugarDaEscolta } from './tipos'

const lugar = ({ nome, endereco }: LugarDaEscolta): string => [nome, endereco].filter(Boolean).join(' — ')

/** O que se diz da missão, na tela e no papel; o que não se preencheu não aparece. */
export function linhasDaMissao({
  carga,
  origem,
  destino,
  rota,
  viaturas,
  recebedor,
}: Escolta): [rotulo: string, valor: string][] {
  // Without a receiver this stays null and the line vanishes; an empty instant is not formatted.
  const recebeu = recebedor && [recebedor.nome, recebedor.documento, recebedor.em && dataHoraBrAs(recebedor.em)]
  // The distance is compared with null instead of tested for truth, so zero metres would still
  // appear.
  const linhas: [string, string][] = [
    ['O que vai escoltado', carga.descricao],
    ['Nota fiscal', carga.nota],
    ['Apólice do seguro', carga.apolice],
    ['Origem', lugar(origem)],
    ['Destino', lugar(destino)],
    ['Distância prevista', rota.distanciaM === null ? '' : formatarDistancia(rota.distanciaM)],
    ['Viaturas', viaturas.map(({ placa, nome }) => [placa, nome].filter(Boolean).join(' ')).join(', ')],
    ['Recebido por', recebeu?.filter(Boolean).join(' · ') ?? ''],
  ]
  return linhas.filter(([, valor]) => valor)
}
