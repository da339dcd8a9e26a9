import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useMemo, useState } from 'react'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { useAuth } from '@/sessao/contexto'
import { podeLerMotivosDasAusencias } from '@/sessao/permissoes/direitos'
import { type EfeitosPorPessoa, PESSOAS_POR_PEDIDO } from './tratamentoDoDia'

const ausenciasDoVale = noServidor<typeof import('./servidor/ausenciasDoVale.funcao')>('ausenciasDoVale')

async function efeitosDe(competencia: Mes, ids: readonly string[]): Promise<EfeitosPorPessoa> {
  const efeitos = {}
  for (let i = 0; i < ids.length; i += PESSOAS_POR_PEDIDO)
    Object.assign(efeitos, await ausenciasDoVale({ competencia, funcionarioIds: ids.slice(i, i + PESSOAS_POR_PEDIDO) }))
  return efeitos
}

interface Resposta {
  competencia: Mes
  efeitos?: EfeitosPorPessoa
  erro?: Error
}

/** Para quem não lê os motivos, o que estas ausências fazem com os vales: o valor não pode depender de quem olha. */
export function useAusenciasDoVale(competencia: Mes, ausencias: readonly Ocorrencia[]) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const leMotivos = podeLerMotivosDasAusencias(role, permissoes?.papeisExtras, isSuperAdmin)
  const doMes = useMemo(() => {
    if (leMotivos) return null
    const primeiro = `${competencia}-01`
    const ultimo = ultimoDiaDoMes(competencia)
    const noMes = ausencias.filter(({ data, dataFim }) => data <= ultimo && (dataFim || data) >= primeiro)
    return noMes.length ? noMes : null
  }, [leMotivos, competencia, ausencias])
  const [resposta, setResposta] = useState<Resposta | null>(null)

  useEffect(() => {
    if (!doMes) return
    let vale = true
    efeitosDe(competencia, [...new Set(doMes.map(({ funcionarioId }) => funcionarioId))]).then(
      efeitos => vale && setResposta({ competencia, efeitos }),
      erro => vale && setResposta({ competencia, erro }),
    )
    return () => {
      vale = false
    }
  }, [competencia, doMes])

  const atual = doMes && resposta?.competencia === competencia ? resposta : null
  return { efeitos: atual?.efeitos, carregando: !!doMes && !atual, erro: atual?.erro ?? null, leMotivos }
}
