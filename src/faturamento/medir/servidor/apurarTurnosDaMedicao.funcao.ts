/*
 * Reads what is needed to measure the requested posts for one competencia, has apurarMedicao
 * compare it, and returns the result without writing anything. The reads run one after another
 * because later ones take the posts, clock-ins and avulsos found by earlier ones.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { cuidaDoFaturamento } from '../../direitos'
import { apurarMedicao } from '../apurarMedicao'
import {
  lerAusenciasEAjustes,
  lerAvulsos,
  lerBatidas,
  lerBatidasNoPostoDeAntes,
  lerPostosEPessoas,
  lerPresencasEDiarias,
  pedidoDaApuracao,
} from './lerParaMedir'

export default funcao({
  entrada: pedidoDaApuracao,
  quem: cuidaDoFaturamento,
  async executar(pedido, contexto) {
    const { competencia, postoIds } = pedido
    // Antes de ler: a entrada que chegar a meio pode ter ficado de fora.
    const contadoEm = agoraEmISO()
    const { postos, funcionarios, dp, ...lidos } = await lerPostosEPessoas(contexto, pedido)
    const medidos = postos.map(({ id }) => id)
    const pontos = await lerBatidas(contexto, competencia, medidos)
    const noPostoDeAntes = await lerBatidasNoPostoDeAntes(contexto, competencia, { ...lidos, postos })
    const avulsos = await lerAvulsos(contexto, competencia, medidos)
    // Takes both pontos and avulsos, so it has to come after those two reads.
    const presencasEDiarias = await lerPresencasEDiarias(contexto, competencia, {
      ...lidos,
      postoIds: medidos,
      avulsos,
      pontos,
    })
    // People in avulsos may not be among funcionarios, so their ids are added here; an id can
    // appear twice.
    const ausenciasEAjustes = await lerAusenciasEAjustes(contexto, competencia, [
      ...funcionarios.map(({ id }) => id),
      ...avulsos.map(({ funcionarioId }) => funcionarioId),
    ])
    const fichas = mapaPorId(funcionarios)
    // The first argument carries the ids as requested, the second the posts actually read, so the
    // two lists can differ.
    const { comparacao, ignoradas, avisos, mensagem } = apurarMedicao(
      { competencia, postos: postoIds.map(postoId => ({ postoId })) },
      {
        ...lidos,
        ...ausenciasEAjustes,
        ...presencasEDiarias,
        postos,
        pontos,
        avulsos,
        noPostoDeAntes,
        feriados: dp,
        fichaDe: id => fichas.get(id),
        hoje: hoje(),
      },
    )
    // duvidosos is dropped from each post and does not reach the caller.
    return { contadoEm, comparacao: comparacao.map(({ duvidosos, ...posto }) => posto), ignoradas, avisos, mensagem }
  },
})
