import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { ehContaDeContador } from './admissao'
import { segredoNoCofre } from './autenticador'
import { caminhoDoContador, type RegistroDoContador } from './contadores'

/** Para quem perdeu o celular: sai de todo lugar e, na próxima entrada, liga outro. Devolve os clientes avisados. */
export async function zerarDoisFatores(
  { banco, contas, cofre }: Pick<Meios, 'banco' | 'contas' | 'cofre'>,
  email: string,
): Promise<string[]> {
  const conta = await contas.lerPorEmail(email)
  if (!conta || !ehContaDeContador(conta.marcas)) throw new Error(`Não há conta de contador com o e-mail ${email}.`)
  // Antes: uma sessão aberta no celular perdido não pode ser a primeira a ligar o novo autenticador.
  await contas.revogar(conta.uid)
  return banco.transacao(async t => {
    const caminho = caminhoDoContador(conta.uid)
    const ambientes = (await t.ler<RegistroDoContador>(caminho))?.ambientes ?? []
    t.mesclar(caminho, { autenticador: null })
    await cofre.apagar('', segredoNoCofre(conta.uid), t)
    for (const orgId of ambientes)
      anotarNaCentral(t, { orgId, origem: 'suporte' }, { acao: 'zerar-dois-fatores', alvo: conta.email ?? '' })
    return ambientes
  })
}
