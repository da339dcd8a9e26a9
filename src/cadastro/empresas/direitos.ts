import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { limitesDe } from '@/sessao/permissoes/limites'

export type AcaoNaEmpresa = 'inserir' | 'editar' | 'excluir'

/**
 * A empresa guarda a chave Pix e os encargos: muda-a quem cuida de folha e dinheiro, ou quem recebeu a tela dela. Quem só cuida de
 * algumas não cria outras, que não veria.
 */
export const podeMexerNasEmpresas = (ator: Ator | null, acao: AcaoNaEmpresa): boolean =>
  ator !== null &&
  atorPode(ator, acao) &&
  (acao !== 'inserir' || !limitesDe(ator).empresas.length) &&
  (temPapel(ator, ...FOLHA) || podeAbrir(ator.role, 'empresas', ator.permissoes, ator.isSuperAdmin))
