/*
 * Matches the company, cost centre and bank account written in a spreadsheet row to registered
 * records. `apontarDestino` accepts a match only when exactly one active record fits, and lists in
 * `naoApontados` what it could not place. `notasDoNaoApontado` then turns that list into text, so
 * what was written is kept in the notes.
 */
import { paraComparar, soDigitos } from '@/data/texto/basico'
import type { LinhaImportada } from './planilhaDeAgendamentos'

export interface Cadastrado {
  id: string
  nome?: string
  apelido?: string
  ativo?: boolean
  status?: string
  conta?: string
}

type Cadastros = Record<'empresas' | 'postos' | 'centrosCusto' | 'contas', readonly Cadastrado[]> & {
  empresaDaTela?: string | null
}

type Textos = Pick<LinhaImportada, 'empresaTexto' | 'centroCustoTexto' | 'contaTexto'>

export interface DestinoDaLinha {
  naoApontados: ('empresa' | 'centro de custo' | 'conta')[]
  empresaId?: string
  postoId?: string
  centroCustoId?: string
  contaBancariaId?: string
}

/**
 * Shorter names and numbers would fit too many texts by chance. A three-letter name still matches
 * when it is equal to the whole text.
 */
const MINIMO_PARA_RECONHECER = 4

const ativo = ({ ativo, status }: Cadastrado) => ativo !== false && (!status || status === 'Ativo')
const unico = (achados: readonly Cadastrado[]) => (achados.length === 1 ? achados[0]!.id : undefined)

/** Na dúvida entre dois, nenhum. */
function peloNome(escrito: string | null, itens: readonly Cadastrado[]): string | undefined {
  const texto = paraComparar(escrito)
  if (!texto) return undefined
  const com = (serve: (nome: string) => boolean) =>
    itens.filter(item => ativo(item) && [item.nome, item.apelido].map(paraComparar).some(serve))
  // An equal name wins over a beginning. Otherwise "ATALAIA Ltda." finds "Atalaia", and the space
  // required after the name keeps it from matching "Atalaias".
  const iguais = com(nome => nome === texto)
  return unico(
    iguais.length ? iguais : com(nome => nome.length >= MINIMO_PARA_RECONHECER && texto.startsWith(`${nome} `)),
  )
}

function peloNumero(escrito: string | null, contas: readonly Cadastrado[]): string | undefined {
  // The registered number may sit anywhere among the digits written: "Banco 12345-6" gives 123456,
  // which contains account 12345-6.
  const cabe = (numero: string) => numero.length >= MINIMO_PARA_RECONHECER && soDigitos(escrito).includes(numero)
  return unico(contas.filter(conta => ativo(conta) && cabe(soDigitos(conta.conta))))
}

export function apontarDestino(
  { empresaTexto, centroCustoTexto, contaTexto }: Textos,
  cadastros: Cadastros,
): DestinoDaLinha {
  const destino: DestinoDaLinha = { naoApontados: [] }
  // The company open on the screen fills in when the name finds none, so 'empresa' is noted only
  // when both are lacking.
  const empresaId = peloNome(empresaTexto, cadastros.empresas) || cadastros.empresaDaTela
  if (empresaId) destino.empresaId = empresaId
  else if (empresaTexto) destino.naoApontados.push('empresa')

  const postoId = peloNome(centroCustoTexto, cadastros.postos)
  const centroCustoId = peloNome(centroCustoTexto, cadastros.centrosCusto)
  // A text that fits both a `posto` and a cost centre, like "sede" in the tests, is set to neither
  // and goes to the notes.
  if (postoId && !centroCustoId) destino.postoId = postoId
  else if (centroCustoId && !postoId) destino.centroCustoId = centroCustoId
  else if (centroCustoTexto) destino.naoApontados.push('centro de custo')

  const contaId = peloNome(contaTexto, cadastros.contas) ?? peloNumero(contaTexto, cadastros.contas)
  if (contaId) destino.contaBancariaId = contaId
  else if (paraComparar(contaTexto)) destino.naoApontados.push('conta')
  return destino
}

export const notasDoNaoApontado = (linha: Textos, { naoApontados }: DestinoDaLinha): string[] =>
  (
    [
      ['centro de custo', 'centro de custo', linha.centroCustoTexto],
      ['conta', 'conta', linha.contaTexto],
      ['empresa', 'coligada', linha.empresaTexto],
    ] as const
  ).flatMap(([item, rotulo, texto]) => (texto && naoApontados.includes(item) ? `${rotulo}: ${texto}` : []))
