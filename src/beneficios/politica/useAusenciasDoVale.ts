import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { leTodosOsMotivos, podeLerMotivosDasAusencias } from '@/sessao/permissoes/direitos'
import { type EfeitosPorPessoa, PESSOAS_POR_PEDIDO } from './tratamentoDoDia'

const ausenciasDoVale = noServidor<typeof import('./servidor/ausenciasDoVale.funcao')>('ausenciasDoVale')

async function efeitosDe(competencia: Mes, ids: readonly string[]): Promise<EfeitosPorPessoa> {
  const efeitos = {}
  for (let i = 0; i < ids.length; i += PESSOAS_POR_PEDIDO)
    Object.assign(efeitos, await ausenciasDoVale({ competencia, funcionarioIds: ids.slice(i, i + PESSOAS_POR_PEDIDO) }))
  return efeitos
}

/** Para quem não lê todos os motivos, o que estas ausências fazem com os vales: o valor não pode depender de quem olha. */
export function useAusenciasDoVale(competencia: Mes, ausencias: readonly Ocorrencia[]) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const leMotivos = podeLerMotivosDasAusencias(role, permissoes?.papeisExtras, isSuperAdmin)
  const leTodos = !!ator && leTodosOsMotivos(ator)
  const doMes = useMemo(() => {
    if (leTodos) return []
    const primeiro = `${competencia}-01`
    const ultimo = ultimoDiaDoMes(competencia)
    return ausencias.filter(({ data, dataFim }) => data <= ultimo && (dataFim || data) >= primeiro)
  }, [leTodos, competencia, ausencias])
  const pergunta = useMemo(() => (doMes.length ? JSON.stringify([competencia, doMes]) : null), [competencia, doMes])
  const ler = () => efeitosDe(competencia, [...new Set(doMes.map(({ funcionarioId }) => funcionarioId))])
  // O DP corrige o motivo de uma ausência sem que nada mude no que se lê dela aqui.
  const { atual } = useLeitura(pergunta, ler, { seguir: true })
  return { efeitos: atual?.valor, carregando: !!pergunta && !atual, erro: atual?.erro ?? null, leMotivos }
}
