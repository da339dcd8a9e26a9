/*
 * Gathers through hooks what the recurring-bill calculations need: models, launched expenses, the
 * company resolver, extra holidays and one combined loading flag. The last hook builds on the
 * other two and turns their data into the bills that can still be launched.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { leitorDaEmpresaQueDeve } from './empresaQueDeve'
import { contasQueAindaSeLancam } from './mesesDaContaFixa'

export function useEmpresaQueDeve() {
  const leituras = [
    useCollection('postos'),
    useCollection('contratos'),
    useCollection('clientes'),
    useCollection('empresas'),
  ] as const
  const [{ data: postos }, { data: contratos }, { data: clientes }, { data: empresas }] = leituras
  // The resolver is rebuilt only when one of the four lists changes, so memos that depend on it
  // can hold.
  const empresaDe = useMemo(
    () => leitorDaEmpresaQueDeve({ postos, contratos, clientes, empresas }),
    [postos, contratos, clientes, empresas],
  )
  return { empresaDe, carregando: leituras.some(({ carregando }) => carregando) }
}

/** Os modelos e o que deles já foi lançado deste mês em diante: o bastante para `previstasDasContasFixas`. */
export function useContasFixas(hoje: Dia) {
  const contas = useCollection('contas_fixas')
  // Month keys compare as text: on 2026-03-15 the bound is '2026-03', so launches for earlier
  // months are not in `despesas`.
  const lancadas = useCollection('despesas', onde('competenciaFixa', '>=', hoje.slice(0, 7)))
  const { empresaDe, carregando } = useEmpresaQueDeve()
  const { feriadosExtras } = useParametrosDP().config
  return {
    contas: contas.data,
    despesas: lancadas.data,
    empresaDe,
    feriadosExtras,
    hoje,
    carregando: carregando || contas.carregando || lancadas.carregando,
  }
}

/** As que uma saída até esse dia já pode pagar. Nulo enquanto não se sabe. */
export function useContasQueAindaSeLancam(ate: Dia | null) {
  // `hoje()` is the imported function here, while in `useContasFixas` the parameter of that name
  // hides it. Without `ate` the window ends today.
  const { contas, despesas: lancadas, feriadosExtras, hoje: dia, carregando } = useContasFixas(hoje())
  return useMemo(
    () =>
      carregando ? null : contasQueAindaSeLancam({ contas, lancadas, hoje: dia, ate: ate ?? dia, feriadosExtras }),
    [carregando, contas, lancadas, dia, ate, feriadosExtras],
  )
}
