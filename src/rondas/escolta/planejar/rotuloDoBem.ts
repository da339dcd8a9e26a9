import type { Dia } from '@/data/calendario/dias'
import { type BemDaEscolta, CATEGORIA_DA_ARMA } from '../bemDaEscolta'
import { pendenciasDaArma, pendenciasDoColete } from '../pendencias'

const semOComeco = (texto: string, comeco: string): string =>
  texto.startsWith(comeco) ? texto.slice(comeco.length).replace(/^[:\s]+/, '') : texto

/** A arma ou o colete numa lista: o número de série primeiro, que é por ele que se acha, e o que o impede no fim. */
export function rotuloDoBem(bem: BemDaEscolta, dia: Dia, ocupado: boolean): string {
  const { categoria, serie, descricao } = bem
  const resto = semOComeco(serie ? descricao.replace(` nº ${serie}`, '') : descricao, categoria)
  const nome = serie ? [`nº ${serie}`, resto].filter(Boolean).join(' · ') : resto || descricao
  const pendencias = (categoria === CATEGORIA_DA_ARMA ? pendenciasDaArma : pendenciasDoColete)(bem, dia)
  const porque = [
    ...pendencias.map(({ texto }) => semOComeco(texto, descricao).replace(/\.$/, '')),
    ...(ocupado ? ['já está em outra escolta'] : []),
  ]
  return porque.length ? `${nome} — ${porque.join(' · ')}` : nome
}
