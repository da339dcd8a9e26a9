/*
 * Applies the links proposed by ligacoesAutomaticas and returns them; with esquecerDecisoes,
 * people's recorded decisions are not passed on as manuais.
 */
import { ligacoesAutomaticas } from '../ligacoes/quadroDasLigacoes'
import type { TabelaDaEmpresa } from './tabelaDaEmpresa'

export function ligarSozinho(tabela: TabelaDaEmpresa, esquecerDecisoes = false) {
  const manuais = esquecerDecisoes ? {} : tabela.decisoes
  const ligadas = ligacoesAutomaticas(tabela.linhas, { ambiente: tabela.ambiente, manuais })
  for (const { verba, codigo } of ligadas) {
    tabela.moverVerba(verba, tabela.comOCodigo(codigo))
    // Read again by code because moverVerba replaced the row; stamping the older copy would lose
    // the verba.
    tabela.guardar({ ...tabela.comOCodigo(codigo)!, ligadaPeloSistema: { em: tabela.agora } })
    tabela.esquecerDecisao(verba)
  }
  return ligadas
}
