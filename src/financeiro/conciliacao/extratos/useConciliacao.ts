import { useMemo, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { ehCaixa } from '../../contas/tipos'
import { useContas } from '../../contas/useContas'
import { lancaDespesas } from '../../direitos'
import type { SessaoDeConciliacao } from '../casar/tipos'
import type { ExtratoImportado } from '../tipos'

export interface Faixa {
  tom: 'info' | 'ok' | 'erro'
  texto: string
}

export type Conciliacao = ReturnType<typeof useConciliacao>

/** O que as partes da tela dividem. A conciliação aberta fica no endereço, e sobrevive a um F5. */
export function useConciliacao() {
  const { ator } = useAuth()
  const { contas, carregando, erro } = useContas()
  const extratos = useCollection<ExtratoImportado>('extratos_importados')
  const sessoes = useCollection<SessaoDeConciliacao>('conciliacoes')
  const [parametros, setParametros] = useSearchParams()
  const [faixas, setFaixas] = useState<{ sessaoId: string | null; lista: readonly Faixa[] } | null>(null)
  const sessaoId = parametros.get('sessao')
  return {
    /** Nulo para quem só pode olhar. */
    ator: ator && lancaDespesas(ator) ? ator : null,
    contas,
    oferecidas: useMemo(() => contas.filter(conta => conta.ativo !== false && !ehCaixa(conta)), [contas]),
    extratos: useMemo(
      () => extratos.data.toSorted((a, b) => b.importadoEm.localeCompare(a.importadoEm)),
      [extratos.data],
    ),
    sessoes: sessoes.data,
    carregando: carregando || extratos.loading || sessoes.loading,
    erro: erro ?? extratos.error ?? sessoes.error,
    sessaoId,
    faixas: faixas?.sessaoId === sessaoId ? faixas.lista : [],
    avisar: (...lista: Faixa[]) => setFaixas({ sessaoId, lista }),
    entrar(id: string | null, ...lista: Faixa[]) {
      setFaixas({ sessaoId: id, lista })
      if (id !== sessaoId) setParametros(id ? { sessao: id } : {})
    },
  }
}
