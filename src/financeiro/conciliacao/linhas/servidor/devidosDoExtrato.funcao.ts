import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { buscarAoAlcance } from '@/folha/pagamentos/servidor/buscarAoAlcance'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { contasDaFolha } from '../../../custoDaFolha/folhaNosLivros'
import type { DevidoNoExtrato } from '../../casar/devidoNaLinha'
import { lerContasDasFolhas } from './contasDasFolhas'

const dia = z.string().refine(ehDiaIso)

/** O que se devia às pessoas nos dias de um extrato: as folhas inteiras pesam demais para a página as ler. */
export default funcao({
  entrada: z.object({ de: dia, ate: dia }),
  quem: ator => leColecaoInteira('folhas_fechadas', ator),
  async executar(periodo, { banco, ator }): Promise<DevidoNoExtrato[]> {
    const buscar = buscarAoAlcance(banco, ator)
    const devidos = await lerDevidos(buscar, periodo)
    const contas = await lerContasDasFolhas(buscar, devidos)
    const lancadas = new Map<string, boolean>()
    const lancada = ({ competencia, empresaId }: DevidoNoExtrato) => {
      const chave = `${competencia}/${empresaId}`
      if (!lancadas.has(chave)) lancadas.set(chave, contasDaFolha({ competencia, empresaId }, contas).length > 0)
      return lancadas.get(chave)
    }
    return devidos.map(um => (lancada(um) ? { ...um, lancado: true } : um))
  },
})
