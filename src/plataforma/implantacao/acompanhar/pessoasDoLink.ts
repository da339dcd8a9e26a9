/*
 * Computes the people of a link and the effect of one change on them, with no reading or writing
 * of its own. pessoasDoLink merges the three stored fields into a keyed list,
 * aplicarMudancaNasPessoas changes that list, and comoGuardar splits it back into the same three
 * fields. Input is normalised before keys are compared, so capitals and outer spaces in an e-mail
 * do not make a second person. A refusal is returned as a value, not thrown.
 */
import { emailValido } from '@/data/texto/email'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import type { LinkDaImplantacao, PessoaDaImplantacao } from '../colecoes'

export interface PessoaDoLink extends PessoaDaImplantacao {
  /**
   * The e-mail, or the WhatsApp if there is none, or "nome:" plus the name for a responsible
   * person without contacts. It is derived and not stored, so editing the contact changes it.
   */
  chave: string
  responsavel: boolean
}

export type MudancaNasPessoas =
  | { op: 'adicionar'; pessoas: readonly PessoaDaImplantacao[] }
  | { op: 'remover'; chave: string }
  | { op: 'editar'; chave: string; pessoa: PessoaDaImplantacao }
  | { op: 'responsavel'; chave: string }
  | { op: 'modo'; modo: string }

type PessoasNoLink = Pick<LinkDaImplantacao, 'responsavel' | 'contatos' | 'acessoDoCodigo'>

/** Além da responsável. */
export const MAXIMO_DE_PESSOAS = 20

const normalizar = ({ nome, email, whatsapp }: Partial<PessoaDaImplantacao>): PessoaDaImplantacao => ({
  nome: (nome ?? '').trim(),
  email: (email ?? '').trim().toLowerCase(),
  whatsapp: semMascaraDeTelefone(whatsapp),
})

const chaveDaPessoa = ({ email, whatsapp }: PessoaDaImplantacao): string => email || whatsapp

const dizer = ({ email, whatsapp }: PessoaDaImplantacao): string => email || whatsapp

export const nomeDaPessoa = ({ nome, email }: PessoaDaImplantacao, semNome: string): string => nome || email || semNome

export function validarPessoa(pessoa: PessoaDaImplantacao): { campo: 'email' | 'whatsapp'; texto: string } | null {
  const { email, whatsapp } = normalizar(pessoa)
  if (!email && !whatsapp) return { campo: 'email', texto: 'Informe o e-mail (ou, sem e-mail, o WhatsApp).' }
  if (email && !emailValido(email))
    return {
      campo: 'email',
      texto: email.includes('@')
        ? 'Confira o e-mail: falta um pedaço ou sobrou um sinal.'
        : 'O e-mail precisa do @ (nome@empresa.com.br).',
    }
  // Any sign left after the mask is removed, such as a "+", also fails here, because only 10 or 11
  // digits pass.
  if (whatsapp && !/^\d{10,11}$/.test(whatsapp))
    return { campo: 'whatsapp', texto: 'WhatsApp com DDD: 10 ou 11 números, como (21) 99999-0000.' }
  return null
}

/** As pessoas do link, cada uma uma vez. */
export function pessoasDoLink({ responsavel, contatos, acessoDoCodigo }: PessoasNoLink): PessoaDoLink[] {
  const porChave = new Map<string, PessoaDoLink>()
  function juntar(crua: Partial<PessoaDaImplantacao>, ehResponsavel: boolean) {
    const pessoa = normalizar(crua)
    // Only the responsible person may be known by name alone; a contact with neither e-mail nor
    // WhatsApp gets an empty key and is left out.
    const chave = chaveDaPessoa(pessoa) || (ehResponsavel && pessoa.nome ? `nome:${pessoa.nome.toLowerCase()}` : '')
    const conhecida = porChave.get(chave)
    if (conhecida) {
      // A repetition only fills blanks: what the first occurrence says is kept.
      conhecida.nome ||= pessoa.nome
      conhecida.whatsapp ||= pessoa.whatsapp
    } else if (chave) porChave.set(chave, { ...pessoa, chave, responsavel: ehResponsavel })
  }
  // The responsible person goes in first, so she keeps her mark even if she is repeated among the
  // contacts or in the code list.
  if (responsavel) juntar(responsavel, true)
  for (const contato of contatos) if (contato && typeof contato === 'object') juntar(contato, false)
  for (const email of acessoDoCodigo.emails) juntar({ email }, false)
  return [...porChave.values()]
}

type PessoasMudadas =
  | { ok: true; adicionados: number; repetidos: PessoaDaImplantacao[]; campos: PessoasNoLink }
  | { ok: false; erro: string; repetidos?: PessoaDaImplantacao[] }

const recusar = (erro: string): PessoasMudadas => ({ ok: false, erro })
const JA_SAIU = recusar('Esta pessoa já não está na lista.')
const recusaPorJaEstar = (pessoa: PessoaDaImplantacao) => `${dizer(pessoa)} já está na lista deste link.`

/**
 * Any value but 'qualquer' falls back to 'lista', the narrower mode.
 */
const modoDoCodigo = (modo: unknown): 'lista' | 'qualquer' => (modo === 'qualquer' ? 'qualquer' : 'lista')

const semChave = ({ nome, email, whatsapp }: PessoaDoLink): PessoaDaImplantacao => ({ nome, email, whatsapp })

/**
 * The code list is rebuilt from the contacts: it leaves out the responsible person's e-mail and
 * skips contacts who only have WhatsApp.
 */
function comoGuardar(pessoas: readonly PessoaDoLink[], modo: unknown): PessoasNoLink {
  const responsavel = pessoas.find(pessoa => pessoa.responsavel)
  const contatos = pessoas.filter(pessoa => !pessoa.responsavel).map(semChave)
  return {
    responsavel: responsavel ? semChave(responsavel) : null,
    contatos,
    acessoDoCodigo: { modo: modoDoCodigo(modo), emails: contatos.flatMap(({ email }) => email || []) },
  }
}

function adicionar(atuais: readonly PessoaDoLink[], novas: readonly PessoaDaImplantacao[], modo: string) {
  if (!novas?.length) return recusar('Informe ao menos uma pessoa.')
  const pessoas = [...atuais]
  const repetidos: PessoaDaImplantacao[] = []
  // The first invalid person refuses the whole batch. Repetitions are looked up in the growing
  // list, so they are also found inside the batch itself.
  for (const crua of novas) {
    const pessoa = normalizar(crua)
    const erro = validarPessoa(pessoa)
    if (erro) return recusar(pessoa.email ? `${pessoa.email}: ${erro.texto}` : erro.texto)
    const chave = chaveDaPessoa(pessoa)
    if (pessoas.some(outra => outra.chave === chave)) repetidos.push(pessoa)
    else pessoas.push({ ...pessoa, chave, responsavel: !pessoas.some(({ responsavel }) => responsavel) })
  }
  const adicionados = pessoas.length - atuais.length
  if (adicionados) return mudadasSeCabem(pessoas, modo, adicionados, repetidos)
  const erro = repetidos.length === 1 ? recusaPorJaEstar(repetidos[0]!) : 'Todos já estão na lista deste link.'
  return { ok: false as const, erro, repetidos }
}

function mudadasSeCabem(
  pessoas: readonly PessoaDoLink[],
  modo: string,
  adicionados = 0,
  repetidos: PessoaDaImplantacao[] = [],
): PessoasMudadas {
  // The list includes the responsible person, hence the + 1: 21 people pass and 22 are refused.
  if (pessoas.length > MAXIMO_DE_PESSOAS + 1)
    return recusar(`No máximo ${MAXIMO_DE_PESSOAS} pessoas por link, além da responsável.`)
  return { ok: true, adicionados, repetidos, campos: comoGuardar(pessoas, modo) }
}

function editar(pessoas: readonly PessoaDoLink[], chave: string, crua: PessoaDaImplantacao, modo: string) {
  const pessoa = normalizar(crua)
  const erro = validarPessoa(pessoa)
  if (erro) return recusar(erro.texto)
  const nova = chaveDaPessoa(pessoa)
  // Keeping one's own key is fine; taking the key of somebody else would merge two people at the
  // next reading.
  if (nova !== chave && pessoas.some(outra => outra.chave === nova)) return recusar(recusaPorJaEstar(pessoa))
  // The spread keeps the position and the responsavel mark, while the key follows the new contact.
  const trocadas = pessoas.map(uma => (uma.chave === chave ? { ...uma, ...pessoa, chave: nova } : uma))
  return mudadasSeCabem(trocadas, modo)
}

/** A mesma conta na tela, para responder na hora, e no servidor, que a guarda. */
export function aplicarMudancaNasPessoas(link: PessoasNoLink, mudanca: MudancaNasPessoas): PessoasMudadas {
  const pessoas = pessoasDoLink(link)
  const { modo } = link.acessoDoCodigo
  const existe = 'chave' in mudanca && pessoas.some(({ chave }) => chave === mudanca.chave)
  switch (mudanca.op) {
    case 'adicionar':
      return adicionar(pessoas, mudanca.pessoas, modo)
    case 'remover': {
      const { chave: sai } = mudanca
      const ficam = pessoas.filter(({ chave }) => chave !== sai)
      return existe ? mudadasSeCabem(ficam, modo) : JA_SAIU
    }
    case 'editar':
      return existe ? editar(pessoas, mudanca.chave, mudanca.pessoa, modo) : JA_SAIU
    case 'responsavel': {
      // Keys are unique, so exactly one person is marked and the former one becomes a contact.
      // With an unknown key nobody would be marked, which is why existe is tested before this list
      // is used.
      const promovida = pessoas.map(uma => ({ ...uma, responsavel: uma.chave === mudanca.chave }))
      return existe ? mudadasSeCabem(promovida, modo) : JA_SAIU
    }
    case 'modo':
      return mudadasSeCabem(pessoas, mudanca.modo)
    // The type rules this out, but an op arriving at run time may still be something else.
    default:
      return recusar('Mudança desconhecida.')
  }
}
