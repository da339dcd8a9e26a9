import type { DadosDaEscolta } from './formularioDaEscolta'
import type { Escolta } from './tipos'

/** A missão guardada, na forma em que o formulário a manda. */
export const dadosGuardados = (escolta: Escolta): DadosDaEscolta => ({
  clienteId: escolta.clienteId,
  clienteNome: escolta.clienteNome,
  carga: escolta.carga,
  origem: escolta.origem,
  destino: escolta.destino,
  pontos: escolta.pontos,
  saidaPrevista: escolta.saidaPrevista,
  ufAutorizada: escolta.ufAutorizada,
  interestadual: escolta.interestadual,
  avisoInterestadualEm: escolta.avisoInterestadualEm,
  viaturas: escolta.viaturas,
  equipe: escolta.equipe.map(({ funcionarioId, veiculoId, papel, armaId, coleteId }) => ({
    funcionarioId,
    veiculoId,
    papel,
    armaId,
    coleteId,
  })),
  observacoes: escolta.observacoes,
  baixaPeloCliente: escolta.baixaPeloCliente,
  avisarClienteNosPontos: escolta.avisarClienteNosPontos,
  confirmacaoFacial: escolta.confirmacaoFacial,
  fotoDoRostoNoRelatorio: escolta.fotoDoRostoNoRelatorio,
})
