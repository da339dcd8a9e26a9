import type { LeitoresComOCliente } from '@/sessao/permissoes/leitores'
import type { Cliente } from '../tipos'

/** Como se lhe cobra, e quem na casa cuida dele, não é assunto do cliente. */
export const LEITORES_DO_CLIENTE: LeitoresComOCliente<Cliente> = {
  id: 'cliente',
  nome: 'cliente',
  cnpj: 'cliente',
  tipoPessoa: 'cliente',
  status: 'cliente',
  email: 'cliente',
  telefone: 'cliente',
  contatoNome: 'cliente',
  contatoCargo: 'cliente',
  inscricaoMunicipal: 'cliente',
  tipoTomador: 'cliente',
  optanteSimples: 'cliente',
  enderecoFiscal: 'cliente',
  demo: 'cliente',
  criadoEm: 'cliente',
  atualizadoEm: 'cliente',
  responsavelId: 'casa',
  responsavelNome: 'casa',
  calendarioFaturamento: 'casa',
  cobranca: 'casa',
  semCobrancaAutomatica: 'casa',
}
