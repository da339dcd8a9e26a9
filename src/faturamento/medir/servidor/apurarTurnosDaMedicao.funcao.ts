import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { cuidaDoFaturamento } from '../../direitos'
import { apurarMedicao } from '../apurarMedicao'
import { lerBatidas, lerFerias, lerPostosEPessoas, pedidoDaApuracao } from './lerParaMedir'

export default funcao({
  entrada: pedidoDaApuracao,
  quem: cuidaDoFaturamento,
  async executar(pedido, contexto) {
    const { competencia, postoIds } = pedido
    const { postos, funcionarios, dp, ...lidos } = await lerPostosEPessoas(contexto, pedido)
    const pontos = await lerBatidas(
      contexto,
      competencia,
      postos.map(({ id }) => id),
    )
    const ferias = await lerFerias(
      contexto,
      competencia,
      funcionarios.map(({ id }) => id),
    )
    const fichas = mapaPorId(funcionarios)
    const { comparacao, ignoradas, avisos, mensagem } = apurarMedicao(
      { competencia, postos: postoIds.map(postoId => ({ postoId })) },
      { ...lidos, postos, pontos, ferias, feriados: dp, fichaDe: id => fichas.get(id), hoje: hoje() },
    )
    return { comparacao: comparacao.map(({ duvidosos, ...posto }) => posto), ignoradas, avisos, mensagem }
  },
})
