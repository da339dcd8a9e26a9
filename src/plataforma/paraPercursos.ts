import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { enderecoDoPrimeiroAdministrador } from '@/shell/entrada/enderecoInterno'

/** A empresa que a primeira partida deixa, e quem a administra: a senha dele só se leu no terminal. */
export async function primeiroAdministrador({ meios }: ServidorProprio) {
  const conta = { email: enderecoDoPrimeiroAdministrador('principal'), senha: 'Primeira-Vez-7231' }
  const { uid } = (await meios.contas.lerPorEmail(conta.email))!
  await meios.contas.definirSenha(uid, conta.senha)
  return conta
}
