/*
 * Finds people who appear in the paid rows but not among the records the caller could read, and
 * asks a server function for those records. The question itself, as JSON, is the key of the read.
 * With no payment yet, or nobody missing, there is no question, so the result is an empty list
 * that is not loading.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import type { ParcelaDoDecimo } from '../decimo/decimoFechado'
import { cuidaDaFolha } from '../direitos'
import type { FichaDeQuemMudou } from './servidor/fichasDeQuemMudou.funcao'

const pedir = noServidor<typeof import('./servidor/fichasDeQuemMudou.funcao')>('fichasDeQuemMudou')
/**
 * One shared array, so the empty result keeps the same reference between renders.
 */
const NINGUEM: readonly FichaDeQuemMudou[] = []

interface Pagos {
  /** Nulo enquanto falta ler quem se pagou. */
  pagamento: { competencia: Mes } | { ano: number; parcela: ParcelaDoDecimo } | null
  folhas: readonly { linhas: readonly { funcionarioId: string }[] }[]
  fichas: readonly { id: string }[]
}

/** De quem foi pago por uma empresa e já está noutra, que quem pede não vê. Quem vê todas não precisa perguntar. */
export function useFichasDeQuemMudou({ pagamento, folhas, fichas }: Pagos) {
  const { ator } = useAuth()
  const naoVe = !!ator && cuidaDaFolha(ator) && limitesDe(ator).empresas.length > 0
  const pessoas = useMemo(() => {
    if (!naoVe) return []
    const vistas = new Set(fichas.map(({ id }) => id))
    const pagas = new Set(folhas.flatMap(({ linhas }) => linhas.map(({ funcionarioId }) => funcionarioId)))
    // Sorted so that the same people give the same key, whatever order the rows arrive in.
    return [...pagas].filter(id => !vistas.has(id)).sort()
  }, [naoVe, folhas, fichas])
  const pergunta = pagamento && pessoas.length > 0 ? { ...pagamento, pessoas } : null
  const { atual } = useLeitura(pergunta && JSON.stringify(pergunta), () => pedir(pergunta!))
  return { fichas: atual?.valor ?? NINGUEM, carregando: !!pergunta && !atual, erro: atual?.erro ?? null }
}
