import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { leTodosOsMotivos } from '@/sessao/permissoes/direitos'

const pedirContagens =
  noServidor<typeof import('./servidor/contagensDosAfastamentos.funcao')>('contagensDosAfastamentos')

/**
 * Para quem não lê os motivos de todas as ausências, o que eles decidem de cada afastamento pelo INSS: a folha não pode depender de quem olha.
 */
export function useContagensDosAfastamentos(
  pedido: { competencia: Mes } | { funcionarioId: string },
  zeradas: readonly EscalaZerada[],
) {
  const { ator } = useAuth()
  const leMotivos = !!ator && leTodosOsMotivos(ator)
  const noInss = useMemo(() => {
    const periodos = leMotivos ? [] : zeradas.filter(({ motivo }) => afastamentoPeloInss(motivo))
    return periodos.length ? JSON.stringify(periodos) : null
  }, [leMotivos, zeradas])
  const { atual } = useLeitura(noInss && JSON.stringify(pedido) + noInss, () => pedirContagens(pedido), {
    seguir: true,
  })
  return { contagens: atual?.valor, carregando: !!noInss && !atual, erro: atual?.erro ?? null }
}
