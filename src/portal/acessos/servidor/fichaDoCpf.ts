import { recusarSe } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { enderecoDeEntradaDoPortal } from '../../entrar/acesso'
import { podeTerPortal } from '../podeTerPortal'

/**
 * Com um CPF entra-se numa ficha só, e as fichas dele podem ser de empresas cujos RHs não se veem. Vale a de quem trabalha aqui; entre
 * iguais, a de quem já entra: o e-mail de outra não a tira de lá.
 */
export async function fichaDoCpf(
  { banco, contas }: Pick<Meios, 'banco' | 'contas'>,
  ambiente: string,
  cpf: string,
): Promise<Funcionario | undefined> {
  const digitos = soDigitos(cpf)
  const doCpf = await banco.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, {
    filtros: [['cpf', 'in', [digitos, formatarCpf(digitos)]]],
  })
  const podem = doCpf.filter(podeTerPortal)
  const ativas = podem.filter(ficha => estaAtivaEm(ficha))
  const fichas = ativas.length ? ativas : podem
  if (fichas.length < 2) return fichas[0]
  const endereco = await enderecoDeEntradaDoPortal(ambiente, digitos)
  const entra = endereco && (await contas.lerPorEmail(endereco))?.marcas.funcionarioId
  return fichas.find(({ id }) => id === entra) ?? fichas[0]
}

/** A ficha de quem saiu não dá entrada a quem trabalha aqui com outra: o link dela tirava a pessoa do portal da empresa em que está. */
export async function recusarSeTrabalhaComOutra(
  meios: Pick<Meios, 'banco' | 'contas'>,
  ambiente: string,
  ficha: Funcionario,
): Promise<void> {
  if (estaAtivaEm(ficha)) return
  const doCpf = await fichaDoCpf(meios, ambiente, ficha.cpf ?? '')
  recusarSe(
    !!doCpf &&
      estaAtivaEm(doCpf) &&
      'Quem tem este CPF trabalha aqui com outra ficha, e é por ela que entra no portal.',
  )
}
