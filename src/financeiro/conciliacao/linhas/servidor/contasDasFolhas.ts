import type { Despesa } from '@/data/lancamentos/despesa'
import type { Ler } from '@/data/leituras/colecoes'
import type { Devido } from '@/folha/pagamentos/lerDevidos'

/** As contas que já têm as folhas de que saem estes pagamentos, por mais longe que vençam. */
export async function lerContasDasFolhas(ler: Ler, devidos: readonly Devido[]): Promise<Despesa[]> {
  const daFolha = devidos.filter(({ oQue }) => oQue === 'adiantamento' || oQue === 'salario')
  const meses = [...new Set(daFolha.map(({ competencia }) => competencia))]
  return meses.length ? ler('despesas', ['competenciaFolha', 'in', meses]) : []
}
