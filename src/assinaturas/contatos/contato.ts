/*
 * Holds the rules of a contact: its stored form, what is wrong with it, who counts as the same
 * person, and the filters by group and by search. Normalization comes before the checks, which
 * expect trimmed text and null for blanks. The index finds candidates by shared keys and then lets
 * the CPF decide.
 */
import { numerosDoCpf } from '@/cadastro/importacao/camposDaPlanilha'
import { compararTexto, normalizarTexto, soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import { celularNormalizado } from '../envelope/contatos'
import { chavesDaPessoa } from '../envelope/guarda'
import type { ContatoDeAssinatura } from '../tipos'

export type DadosDoContato = Omit<ContatoDeAssinatura, 'id'>

/**
 * The second trim is needed because the cut can land right after a space: 'Ana Lima' cut at 4
 * leaves 'Ana ', which becomes 'Ana'.
 */
const emUmaLinha = (texto: string | null | undefined, maximo: number): string =>
  (texto ?? '').replace(/\s+/g, ' ').trim().slice(0, maximo).trim()

/** Como se guarda. O que não serve fica à vista, para `problemasDoContato` o dizer. */
export const normalizarContato = (entrada: Partial<DadosDoContato>): DadosDoContato => ({
  nome: emUmaLinha(entrada.nome, 120),
  email: emUmaLinha(entrada.email, 160).toLowerCase() || null,
  celular: celularNormalizado(entrada.celular) ?? (semMascaraDeTelefone(entrada.celular) || null),
  cpf: numerosDoCpf(entrada.cpf) || null,
  empresa: emUmaLinha(entrada.empresa, 120) || null,
  cargo: emUmaLinha(entrada.cargo, 80) || null,
  observacao: (entrada.observacao ?? '').trim().slice(0, 500) || null,
  grupos: [...new Set(entrada.grupos?.filter(id => id.trim()))],
})

/**
 * Each entry is false or a message. A blank e-mail, phone or CPF passes by itself; only the lack
 * of both e-mail and phone is a problem.
 */
export const errosDoContato = ({ nome, email, celular, cpf }: DadosDoContato) => ({
  nome: nome.length < 3 && 'nome com menos de 3 letras',
  email: !!email && !emailValido(email) && `e-mail inválido (${email})`,
  celular: !!celular && !celularNormalizado(celular) && 'celular inválido (use DDD + número com 9 dígitos)',
  cpf: !!cpf && !cpfValido(cpf) && 'CPF inválido',
  contato: !email && !celular && 'sem e-mail nem celular — não há como mandar o link',
})

export const problemasDoContato = (contato: DadosDoContato): string[] =>
  Object.values(errosDoContato(contato)).filter(problema => problema !== false)

/** O mesmo CPF; sem o de um dos dois, o mesmo e-mail ou celular. */
const ehAMesmaPessoa = (a: DadosDoContato, b: DadosDoContato): boolean => !a.cpf || !b.cpf || a.cpf === b.cpf

/** Quem já está numa lista, sem a percorrer a cada pergunta. */
export function indiceDeContatos<C extends DadosDoContato>(contatos: readonly C[] = []) {
  // Each key holds a list, since different people may share an e-mail or a phone.
  const porChave = new Map<string, C[]>()
  const juntar = (contato: C) => {
    for (const chave of chavesDaPessoa(contato)) porChave.set(chave, [...(porChave.get(chave) ?? []), contato])
  }
  contatos.forEach(juntar)
  return {
    juntar,
    achar: (contato: DadosDoContato): C | undefined =>
      chavesDaPessoa(contato)
        .flatMap(chave => porChave.get(chave) ?? [])
        .find(outro => ehAMesmaPessoa(contato, outro)),
  }
}

export const membrosDoGrupo = <C extends Pick<DadosDoContato, 'grupos'>>(contatos: readonly C[], grupoId: string) =>
  contatos.filter(({ grupos }) => grupos.includes(grupoId))

/**
 * With fewer digits, phones and CPFs are not searched: '43' is too short, '4321' is enough.
 */
const MINIMO_DE_DIGITOS = 3

const palavrasDe = (texto: string): string[] =>
  normalizarTexto(texto)
    .split(/[^a-z\d@._-]+/)
    .filter(Boolean)

/** Pelo começo das palavras: "ana" não acha a Mariana. */
export function buscarContatos<C extends DadosDoContato>(contatos: readonly C[], busca: string): C[] {
  const procurada = normalizarTexto(busca).trim()
  const procuradas = palavrasDe(busca)
  const digitos = soDigitos(busca)
  // Each searched word must begin some word of the contact, in any order. The length test matters
  // because every is true for an empty list, so a search of mere punctuation would match
  // everybody.
  const temAsPalavras = ({ nome, email, empresa, cargo }: C) => {
    const dele = palavrasDe([nome, email, empresa, cargo].join(' '))
    return procuradas.length > 0 && procuradas.every(uma => dele.some(palavra => palavra.startsWith(uma)))
  }
  const serve = (contato: C) =>
    temAsPalavras(contato) ||
    normalizarTexto(contato.email).includes(procurada) ||
    (digitos.length >= MINIMO_DE_DIGITOS &&
      [contato.celular, contato.cpf].some(numero => soDigitos(numero).includes(digitos)))
  // A blank search keeps everybody. Both branches give a new array, so the sort leaves the
  // caller's list alone.
  const achados = procurada ? contatos.filter(serve) : [...contatos]
  return achados.sort((a, b) => compararTexto(a.nome, b.nome))
}
