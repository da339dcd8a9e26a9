import { noServidor } from '@nuvem/cliente/funcoes'
import type { Mes } from '@/data/calendario/dias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { cuidaDaFolha } from '../direitos'
import type { FichaDeQuemMudou } from './servidor/fichasDeQuemMudou.funcao'

const pedir = noServidor<typeof import('./servidor/fichasDeQuemMudou.funcao')>('fichasDeQuemMudou')
const NINGUEM: readonly FichaDeQuemMudou[] = []

/** De quem foi pago por uma empresa no mês e já está noutra, que quem pede não vê. Quem vê todas não precisa perguntar. */
export function useFichasDeQuemMudou(competencia: Mes | null) {
  const { ator } = useAuth()
  const naoVe = !!ator && cuidaDaFolha(ator) && limitesDe(ator).empresas.length > 0
  const { atual } = useLeitura(naoVe ? competencia : null, () => pedir({ competencia: competencia! }))
  const espera = naoVe && competencia !== null && !atual
  return { fichas: atual?.valor ?? NINGUEM, carregando: espera, erro: atual?.erro ?? null }
}
