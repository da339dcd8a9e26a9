import type { Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer, vinculoPj } from '@/cadastro/vinculo'
import { cpfValido } from '@/data/texto/documento'
import type { SituacaoDoAcessoAoPortal } from './convite'

type PessoaDaFicha = Pick<Funcionario, 'vinculo' | 'tipoJornada' | 'cpf'>

/** Quem pode ter acesso ao Portal do Colaborador: a empresa lhe publica contracheques, e o CPF é o login. */
export const podeTerPortal = <P extends PessoaDaFicha>(pessoa: P | null | undefined): pessoa is P =>
  !!pessoa && naoEhFreelancer(pessoa) && pessoa.vinculo !== vinculoPj && cpfValido(pessoa.cpf)

/** Quem deixou de poder ter acesso, e ainda entra ou tem um link que vale, continua à vista de quem lho pode desligar. */
export const apareceNosAcessos = (pessoa: PessoaDaFicha, situacao: SituacaoDoAcessoAoPortal): boolean =>
  podeTerPortal(pessoa) || situacao === 'ativo' || situacao === 'convidado'
