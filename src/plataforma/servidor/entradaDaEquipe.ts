import { randomBytes } from 'node:crypto'
import type { Servidor } from '@nuvem/servidor/servidor'

/**
 * A primeira entrada no console, sem correio para confirmar o endereço: quem manda no servidor prova-o por estar nele. A
 * senha nova tira da conta quem a tivesse criado com o endereço de outro.
 */
export async function abrirEntradaDaEquipe(
  { banco, contas, ajustes }: Pick<Servidor, 'banco' | 'contas' | 'ajustes'>,
  endereco: string,
): Promise<string> {
  const email = endereco.trim().toLowerCase()
  if (!ajustes.equipe.includes(email))
    throw new Error(`O endereço ${email} não está no ajuste EQUIPE: ponha-o ali e repita.`)
  const senha = randomBytes(9).toString('base64url')
  const conta = (await contas.lerPorEmail(email)) ?? (await contas.criar({ email, senha }))
  await banco.transacao(t => contas.definirSenhaDeQuemLeEm(t, conta, senha))
  return senha
}
