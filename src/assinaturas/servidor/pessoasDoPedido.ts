/*
 * Replaces what a page says about the people of a request with what the records say, and refuses
 * the request when the two can't be reconciled. conferirPessoas sends each person down one of
 * three paths: someone who signs for the company, an employee with a ficha, or an outsider. Those
 * who don't count as signers then lose what only a signer needs. The employees' companies are
 * gathered along the way and returned with the people.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { celularDaFicha } from '@/comunicacao/conversas/telefone'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { podeAssinarPelaEmpresa } from '../ajustes/setores'
import { celularNormalizado, emailNormalizado } from '../envelope/contatos'
import { contaComoSignatario, nomeDe } from '../envelope/situacao'
import type { PedidoDeEnvelope, SetorDeAssinatura, SignatarioDoPedido } from '../tipos'
import type { QuemCria } from './arquivosDoPedido'

export interface PessoasConferidas {
  signatarios: SignatarioDoPedido[]
  /** De quem assina; "" quando não há colaborador. */
  empresas: string[]
}

/**
 * Builds the refusal without throwing it; the caller does the throw.
 */
const semFicha = (pessoa: SignatarioDoPedido) =>
  recusa(`${nomeDe(pessoa)}: a ficha não existe mais. Recarregue a página e escolha a pessoa de novo.`)

/** O nome, o CPF e os contatos de um colaborador são os da ficha, diga a página o que disser. */
function daFicha(pessoa: SignatarioDoPedido, ficha: Funcionario): SignatarioDoPedido {
  const { nome, cpf, email } = ficha
  // The spread comes first so that the values below win over the page's. An invalid CPF or e-mail
  // in the ficha becomes null instead of stopping the request.
  return {
    ...pessoa,
    nome: nome.trim(),
    cpf: cpfValido(cpf) ? soDigitos(cpf) : null,
    email: emailValido(email ?? '') ? emailNormalizado(email) : null,
    celular: celularNormalizado(celularDaFicha(ficha)),
  }
}

/**
 * Two checks come before anything is rewritten: the person must be listed as responsible for the
 * chosen sector, and their account must still be allowed to sign for the company.
 */
function daEmpresa(
  pessoa: SignatarioDoPedido,
  setores: readonly SetorDeAssinatura[],
  conta: PerfilDeUsuario | null,
): SignatarioDoPedido {
  const setor = setores.find(({ id }) => id === pessoa.setorId)
  const responde = setor?.responsaveis.some(({ uid }) => uid === pessoa.usuarioId)
  if (!setor || !responde)
    throw recusa(`${nomeDe(pessoa)} não é responsável por esse setor. Escolha de novo quem assina pela empresa.`)
  if (!conta || !podeAssinarPelaEmpresa(conta))
    throw recusa(`${nomeDe(pessoa)} não pode assinar pela empresa: o usuário está desativado ou não tem e-mail.`)
  // The name and e-mail come from the account, whatever the page sent. The CPF and the cargo are
  // still the page's: the first is kept only if valid, the second only if something is left after
  // trimming. The role, the code channel and the empty list of factors are fixed here, so the page
  // can't choose them.
  return {
    ...pessoa,
    nome: conta.nome,
    cpf: pessoa.cpf && cpfValido(pessoa.cpf) ? soDigitos(pessoa.cpf) : null,
    email: emailNormalizado(conta.email),
    celular: null,
    papel: 'aprovar',
    canais: ['email'],
    fatores: [],
    funcionarioId: null,
    cargo: pessoa.cargo?.trim() || null,
  }
}

/** Quem se inclui a si mesmo acha o documento também em Minhas assinaturas. */
function deFora(pessoa: SignatarioDoPedido, uid: string, remetente: PerfilDeUsuario | null): SignatarioDoPedido {
  const email = emailNormalizado(pessoa.email)
  // A CPF without digits ends as null, not as an empty text. contaUid is added only when there is
  // an e-mail and it equals the sender's after both are normalized; otherwise the spread adds no
  // key at all.
  return {
    ...pessoa,
    nome: pessoa.nome.trim(),
    cpf: soDigitos(pessoa.cpf) || null,
    email,
    celular: celularNormalizado(pessoa.celular),
    ...(email && email === emailNormalizado(remetente?.email) && { contaUid: uid }),
  }
}

const soRecebe = (pessoa: SignatarioDoPedido): SignatarioDoPedido => {
  // Taking the two keys out by destructuring leaves them absent from the result, rather than
  // present and undefined.
  const { metodos: _, anexoPedido: __, ...resto } = pessoa
  return { ...resto, canais: [], fatores: [], rubricarTodas: false }
}

/** Cada pessoa como o cadastro a conhece; nenhuma página é acreditada. */
export async function conferirPessoas(
  banco: Banco,
  { ambiente, uid }: Pick<QuemCria, 'ambiente' | 'uid'>,
  { signatarios }: Pick<PedidoDeEnvelope, 'signatarios'>,
  setores: readonly SetorDeAssinatura[],
): Promise<PessoasConferidas> {
  const raiz = `orgs/${ambiente}`
  const empresas = new Set<string>()
  const remetente = await banco.ler<PerfilDeUsuario>(`${raiz}/usuarios/${uid}`)
  // The people are checked at the same time, yet Promise.all keeps the order of the request, and
  // one refusal rejects the whole. usuarioId, setorId and cargo are split off here and handed back
  // only to daEmpresa, so employees and outsiders come out without them.
  const conferidos = await Promise.all(
    signatarios.map(async ({ usuarioId, setorId, cargo, ...pessoa }) => {
      // usuarioId is looked at first, so a person who also carries a funcionarioId is treated as
      // signing for the company, and daEmpresa clears that id.
      if (usuarioId) {
        const conta = await banco.ler<PerfilDeUsuario>(`${raiz}/usuarios/${usuarioId}`)
        return daEmpresa({ ...pessoa, usuarioId, setorId, cargo }, setores, conta)
      }
      if (!pessoa.funcionarioId) return deFora(pessoa, uid, remetente)
      const ficha = await banco.ler<Funcionario>(`${raiz}/funcionarios/${pessoa.funcionarioId}`)
      if (!ficha) throw semFicha(pessoa)
      empresas.add(ficha.empresaId ?? '')
      return daFicha(pessoa, ficha)
    }),
  )
  // The fichas may arrive in any order, so sorting gives the same list each time: "b" then "a"
  // still yields ["a", "b"]. With no employee the list is [""], never empty.
  return {
    signatarios: conferidos.map(pessoa => (contaComoSignatario(pessoa) ? pessoa : soRecebe(pessoa))),
    empresas: empresas.size ? [...empresas].sort() : [''],
  }
}
