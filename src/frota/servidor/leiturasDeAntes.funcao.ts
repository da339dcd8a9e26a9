/*
 * Gathers, for a given day, the last inspections and refuellings each car had up to the end of the
 * day before. It walks the cars within the caller's reach, runs two queries per car side by side,
 * newest first, parses what comes back and keeps only what ultimasLeituras and desdeOTanqueCheio
 * let through. All cars end up in the same two flat lists, told apart by veiculoId.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { lerAbastecimento } from '../abastecer/abastecimento'
import { ABASTECIMENTOS_DE_ANTES, desdeOTanqueCheio } from '../abastecer/consumo'
import { cuidaDaFrota } from '../direitos'
import { lerVistoria } from '../regras/vistoria'
import type { LeituraDaVistoria } from '../relatorios/usoPorPessoa'
import type { Abastecimento, Vistoria } from '../tipos'

/**
 * The limit counts rejected inspections too, because they are filtered out only after the query.
 */
const VISTORIAS_POR_CARRO = 6

const leitura = (vistoria: Vistoria): LeituraDaVistoria => {
  const { id, veiculoId, placa, tipo, em, km, status, motoristaUid, motoristaNome, funcionarioId } = vistoria
  const feita = { id, veiculoId, placa, tipo, em, km, status, motoristaUid, motoristaNome }
  // The key is left out, not set to undefined, when there is no funcionarioId.
  return funcionarioId === undefined ? feita : { ...feita, funcionarioId }
}

/** A última troca de mãos, que diz com quem o carro estava, e a última leitura do painel. */
function ultimasLeituras(daMaisNova: readonly Vistoria[]): LeituraDaVistoria[] {
  const valem = daMaisNova.filter(({ status, km }) => status !== 'Reprovada' && km !== null)
  const [ultima] = valem
  // Newest first, [Mensal, Retirada] gives the Retirada as troca and the Mensal as ultima. When
  // the newest is itself a handover, both are the same object and the Set keeps one; with no valid
  // inspection both are undefined and the list is empty.
  const troca = valem.find(({ tipo }) => tipo !== 'Mensal')
  return [...new Set([troca, ultima])].filter(vistoria => vistoria !== undefined).map(leitura)
}

/** Como cada carro chegou a este dia: sem isto, os primeiros km e litros de um relatório não seriam de ninguém. */
export default funcao({
  entrada: z.object({ dia: z.string().refine(ehDiaIso) }),
  quem: cuidaDaFrota,
  async executar({ dia }, { banco, ator }) {
    const raiz = `orgs/${ator.orgId}`
    // For 2024-03-01 this is 2024-02-29, so nothing from the requested day itself comes in.
    const vespera = somarDias(dia, -1)
    const { ate } = limitesDoPeriodo({ de: vespera, ate: vespera })
    const ultimos = (colecao: string, veiculoId: string, limite: number) =>
      banco.buscar(`${raiz}/${colecao}`, {
        filtros: [
          ['veiculoId', '==', veiculoId],
          ['em', '<=', ate],
        ],
        ordem: [['em', 'desc']],
        limite,
      })
    const vistorias: LeituraDaVistoria[] = []
    const abastecimentos: Abastecimento[] = []
    for (const veiculo of await banco.buscar<unknown>(`${raiz}/veiculos`)) {
      if (!estaAoAlcance('veiculos', ator, { id: veiculo.id, dados: veiculo })) continue
      const [doCarro, feitos] = await Promise.all([
        ultimos('vistorias', veiculo.id, VISTORIAS_POR_CARRO),
        ultimos('abastecimentos', veiculo.id, ABASTECIMENTOS_DE_ANTES),
      ])
      vistorias.push(...ultimasLeituras(doCarro.map(dados => lerVistoria(dados, dados.id))))
      abastecimentos.push(...desdeOTanqueCheio(feitos.map(dados => lerAbastecimento(dados, dados.id))))
    }
    return { vistorias, abastecimentos }
  },
})
