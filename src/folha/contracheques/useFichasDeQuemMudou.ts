import { noServidor } from '@nuvem/cliente/funcoes'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'
import { cuidaDaFolha } from '../direitos'
import type { FichaDeQuemMudou } from './servidor/fichasDeQuemMudou.funcao'

const pedir = noServidor<typeof import('./servidor/fichasDeQuemMudou.funcao')>('fichasDeQuemMudou')
const NINGUEM: readonly FichaDeQuemMudou[] = []

/** De quem foi pago por uma empresa e já está noutra, que quem pede não vê. Quem vê todas não precisa perguntar. */
export function useFichasDeQuemMudou(pagamento: Parameters<typeof pedir>[0] | null) {
  const { ator } = useAuth()
  const naoVe = !!ator && cuidaDaFolha(ator) && limitesDe(ator).empresas.length > 0
  const { atual } = useLeitura(naoVe && pagamento ? Object.values(pagamento).join() : null, () => pedir(pagamento!))
  const espera = naoVe && !!pagamento && !atual
  return { fichas: atual?.valor ?? NINGUEM, carregando: espera, erro: atual?.erro ?? null }
}
