/*
 * Turns the stored list of signing sectors into a regular shape, checks their names and narrows
 * their responsible people to those who can sign now. Normalising comes first: it drops unusable
 * entries, or supplies the default sectors when no list was stored. The name check only returns
 * messages, and the narrowing returns new sectors that also carry a count of the people left out.
 */
import { comoLista, ehMapa } from '@nuvem/comum/valores'
import { aparado } from '@/data/texto/basico'
import { emailValido } from '@/data/texto/email'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { recebeCartas } from '@/shell/entrada/enderecoInterno'
import type { ResponsavelDoSetor, SetorDeAssinatura } from '../tipos'

const NOMES_DOS_SETORES = {
  diretoria: 'Diretoria',
  dp: 'Departamento Pessoal',
  financeiro: 'Financeiro',
  operacoes: 'Operações',
  comercial: 'Comercial',
}

/** Os de quem nunca mexeu neles: falta só dizer quem responde por cada um. */
const setoresPadrao = (): SetorDeAssinatura[] =>
  Object.entries(NOMES_DOS_SETORES).map(([id, nome]) => ({ id, nome, responsaveis: [] }))

/**
 * Entries that are not maps are discarded here, so the destructuring in the callers never meets
 * null or a bare string.
 */
const objetos = (valor: unknown) => comoLista(valor).filter(ehMapa)

/**
 * funcionarioId is added only when it has content, so the key is absent rather than blank.
 */
const lerResponsavel = ({ uid, nome, email, funcionarioId }: Record<string, unknown>): ResponsavelDoSetor => ({
  uid: aparado(uid),
  nome: aparado(nome),
  email: aparado(email),
  ...(aparado(funcionarioId) && { funcionarioId: aparado(funcionarioId) }),
})

/**
 * Only a value that is not an array brings the defaults; an empty array stays empty. Sectors
 * without an id and people without a uid are dropped, but a blank sector name is kept for
 * problemasDosSetores to report.
 */
export const setoresNormalizados = (lista: unknown): SetorDeAssinatura[] =>
  Array.isArray(lista)
    ? objetos(lista).flatMap(({ id, nome, responsaveis }) =>
        aparado(id)
          ? [
              {
                id: aparado(id),
                nome: aparado(nome),
                responsaveis: objetos(responsaveis)
                  .map(lerResponsavel)
                  .filter(({ uid }) => uid),
              },
            ]
          : [],
      )
    : setoresPadrao()

export const MAXIMO_DO_NOME_DO_SETOR = 60

export function problemasDosSetores(setores: readonly Pick<SetorDeAssinatura, 'nome'>[]): string[] {
  // Names are compared trimmed and in lower case, so " DP" and "dp" count as equal.
  const nomes = setores.map(({ nome }) => nome.trim().toLowerCase())
  // A name is repeated when its first index is lower than its own: in ['dp', 'rh', 'dp'] the last
  // has i = 2 and indexOf 0. Blank names are skipped, so two of them raise only the missing-name
  // message.
  const repetido = nomes.find((nome, i) => nome && nomes.indexOf(nome) < i)
  return [
    nomes.includes('') && 'Todo setor precisa de um nome.',
    repetido !== undefined && 'Dois setores com o mesmo nome — diferencie-os.',
    nomes.some(nome => nome.length > MAXIMO_DO_NOME_DO_SETOR) &&
      `O nome de um setor vai até ${MAXIMO_DO_NOME_DO_SETOR} letras.`,
  ].filter(problema => problema !== false)
}

type Conta = Pick<PerfilDeUsuario, 'ativo' | 'email'>

/** O código vai para o e-mail da conta: quem entra por um endereço que não existe não o recebe. */
export const podeAssinarPelaEmpresa = (conta: Conta | null | undefined): boolean =>
  usuarioAtivo(conta) && recebeCartas(conta?.email) && emailValido(conta?.email?.trim() ?? '')

/** Só com quem pode assinar, pelo nome e e-mail que tem hoje no cadastro de usuários. */
export function setoresComQuemPodeAssinar(
  setores: readonly SetorDeAssinatura[],
  contas: ReadonlyMap<string, PerfilDeUsuario>,
): SetorDeAssinatura[] {
  return setores.map(setor => {
    const responsaveis = setor.responsaveis.flatMap(responsavel => {
      // The uid is the only link to the account; the stored name and e-mail play no part in the
      // match.
      const conta = contas.get(responsavel.uid)
      return conta && podeAssinarPelaEmpresa(conta)
        ? [
            {
              ...responsavel,
              nome: conta.nome,
              email: conta.email!.trim().toLowerCase(),
              ...(conta.funcionarioId && { funcionarioId: conta.funcionarioId }),
            },
          ]
        : []
    })
    // With three stored people and two kept, foraDaRegra is 1.
    return { ...setor, responsaveis, foraDaRegra: setor.responsaveis.length - responsaveis.length }
  })
}
