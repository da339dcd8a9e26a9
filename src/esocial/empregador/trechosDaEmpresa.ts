import { iguais } from '@nuvem/comum/consulta'
import type { Empresa } from '@/cadastro/tipos'
import { ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'

export interface TrechoDaEmpresa<T> {
  desde: Mes
  valor: T
}

/** Os meses em que alguma coisa que se lembra da empresa passou a ser outra. */
export const viradasDaEmpresa = ({ anteriores = [] }: Pick<Empresa, 'anteriores'>): Mes[] =>
  anteriores.map(({ ate }) => proximaCompetencia(ate.slice(0, 7)))

/**
 * O que a empresa disse de cada vez, a partir de `inicio`. Uma mudança com data começa um trecho; uma correção, não. Os
 * que o governo já tem, em `informados`, continuam a ser um trecho, ainda que agora digam o mesmo que o de antes.
 */
export function trechosDaEmpresa<T>(
  empresa: Empresa,
  inicio: Mes,
  ler: (empresa: Empresa) => T,
  informados: readonly Mes[] = [],
): TrechoDaEmpresa<T>[] {
  if (!ehMes(inicio)) return [{ desde: inicio, valor: ler(empresa) }]
  const comecos = [...new Set([...viradasDaEmpresa(empresa), ...informados])].filter(mes => mes > inicio).sort()
  const trechos: TrechoDaEmpresa<T>[] = []
  for (const desde of [inicio, ...comecos]) {
    const valor = ler(naData(empresa, `${desde}-01`))
    const outro = !trechos.length || !iguais(trechos.at(-1)!.valor, valor)
    if (outro || informados.includes(desde)) trechos.push({ desde, valor })
  }
  return trechos
}
