/*
 * Assigns the fields of the Central configuration and of a company obligation to one of two
 * audiences, 'contador' or 'casa'.
 */
import type { Leitores } from '@/sessao/permissoes/leitores'
import type { ObrigacaoDaEmpresa } from './agenda/obrigacoes'
import type { ConfigDaCentral } from './tipos'

type LeitoresComOContador<Registro> = Leitores<Registro, 'contador' | 'casa'>

/**
 * The individual salary setting is the one field here kept for 'casa'.
 */
export const LEITORES_DA_CONFIG: LeitoresComOContador<ConfigDaCentral> = {
  id: 'contador',
  duplaAprovacao: 'contador',
  duplaAprovacaoMudadaEm: 'contador',
  salarioIndividual: 'casa',
}

/**
 * The audience is split inside comprovante: 'contador' gets the attached flag, while the document
 * id belongs to 'casa'.
 */
export const LEITORES_DA_OBRIGACAO: LeitoresComOContador<ObrigacaoDaEmpresa> = {
  id: 'contador',
  empresaId: 'contador',
  chave: 'contador',
  competencia: 'contador',
  nome: 'contador',
  tipo: 'contador',
  vencimento: 'contador',
  janela: 'contador',
  meta: 'contador',
  explicacao: 'contador',
  observacao: 'contador',
  fonte: 'contador',
  situacao: 'contador',
  situacaoMotivo: 'contador',
  situacaoPorUid: 'contador',
  situacaoEm: 'contador',
  // Fica sabendo que existe; o papel é da empresa.
  comprovante: { anexado: 'contador', documentoId: 'casa' },
}
