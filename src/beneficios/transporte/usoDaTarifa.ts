import type { Funcionario, TrechoDeVt } from '@/cadastro/tipos'
import { quantidadeComNome } from '@/data/calendario/textos'
import { registrosDe } from './valeTransporte'

const TRECHOS = 'valeTransporte.trechos'

/** Também a rota de outro posto, a que espera aprovação e as que já valeram: um mês por fechar ainda faz a conta por elas. */
export function usaATarifa({ valeTransporte: vale, anteriores = [] }: Funcionario, tarifaId: string): boolean {
  const rotas = [
    vale?.trechos,
    vale?.rotaProposta?.trechos,
    ...registrosDe(vale?.rotasPorPosto).map(({ trechos }) => trechos),
    ...anteriores.map(({ campo, valor }) => (campo === TRECHOS ? (valor as TrechoDeVt[] | null) : [])),
  ]
  return rotas.some(trechos => registrosDe(trechos).some(trecho => trecho.tarifaId === tarifaId))
}

export const recusaDeRemoverTarifa = (nome: string, pessoas: number): string =>
  `${nome.trim() || 'Esta tarifa'} está na rota de ${quantidadeComNome(pessoas, 'pessoa', 'pessoas')}. Mude aqui o preço, com o mês em que subiu: o vale ${pessoas === 1 ? 'dela' : 'de todas'} acompanha.`
