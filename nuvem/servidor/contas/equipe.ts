import type { Marcas } from './tokens'

interface ContaConferida {
  email: string | null
  emailVerificado: boolean
  senhaDeQuemLe?: boolean
  marcas: Marcas
}

/**
 * A equipe da plataforma: contas com a marca "equipe", ou endereços confirmados que estão na lista do ajuste. A marca pode
 * ser o código de um ambiente: a conta da demonstração só é da equipe ali.
 */
export class Equipe {
  private readonly enderecos: ReadonlySet<string>
  constructor(enderecos: readonly string[]) {
    this.enderecos = new Set(enderecos)
  }

  /**
   * Um endereço que ninguém provou ser seu não faz de ninguém a equipe da plataforma. Na conta de uma empresa, nem o provado: a senha
   * pode tê-la dado quem a administra, e um filtro de e-mail também abre o link que o confirma.
   */
  readonly tem = ({ email, emailVerificado, senhaDeQuemLe, marcas }: ContaConferida): boolean =>
    marcas.equipe === true ||
    (emailVerificado && !!email && this.enderecos.has(email) && (!marcas.orgId || !!senhaDeQuemLe))

  readonly atende = (conta: ContaConferida, ambiente: string): boolean =>
    this.tem(conta) || (ambiente !== '' && conta.marcas.equipe === ambiente)

  readonly ehEndereco = (email: string): boolean => this.enderecos.has(email.trim().toLowerCase())
}
