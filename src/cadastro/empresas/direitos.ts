import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'

export type AcaoNaEmpresa = 'inserir' | 'editar' | 'excluir'

/** A empresa guarda a chave Pix e os encargos: muda-a quem cuida de folha e dinheiro, ou quem recebeu a tela dela. */
export const podeMexerNasEmpresas = (ator: Ator | null, acao: AcaoNaEmpresa): boolean =>
  ator !== null &&
  atorPode(ator, acao) &&
  (temPapel(ator, ...FOLHA) || podeAbrir(ator.role, 'empresas', ator.permissoes, ator.isSuperAdmin))
