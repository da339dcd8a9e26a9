import { onde } from '@nuvem/cliente/banco'
import type { Dia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { useParametrosDP } from '@/folha/parametros'

/** Os modelos e o que deles já foi lançado deste mês em diante: o bastante para `previstasDasContasFixas`. */
export function useContasFixas(hoje: Dia) {
  const contas = useCollection('contas_fixas')
  const lancadas = useCollection('despesas', onde('competenciaFixa', '>=', hoje.slice(0, 7)))
  const { feriadosExtras } = useParametrosDP().config
  return {
    contas: contas.data,
    despesas: lancadas.data,
    feriadosExtras,
    hoje,
    carregando: contas.carregando || lancadas.carregando,
  }
}
