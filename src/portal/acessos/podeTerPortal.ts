import type { Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer, vinculoPj } from '@/cadastro/vinculo'
import { cpfValido } from '@/data/texto/documento'

type PessoaDaFicha = Pick<Funcionario, 'vinculo' | 'tipoJornada' | 'cpf'>

/** Quem pode ter acesso ao Portal do Colaborador: a empresa lhe publica contracheques, e o CPF é o login. */
export const podeTerPortal = <P extends PessoaDaFicha>(pessoa: P | null | undefined): pessoa is P =>
  !!pessoa && naoEhFreelancer(pessoa) && pessoa.vinculo !== vinculoPj && cpfValido(pessoa.cpf)
