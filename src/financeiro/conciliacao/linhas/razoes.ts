/*
 * Puts into words why a title or a baixa fits a bank line, which baixa deserves the highlight, and
 * what confirming will do to the title. The functions keep no state and look nothing up: the
 * owner's data comes from the caller, as SobreOTitulo or through a function that returns it. The
 * difference between title and line, and the match of owner by document or name, feed most of the
 * answers, so a change in either reaches both texts and highlights.
 */
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import type { Candidato } from '../casar/agendaDeTitulos'
import type { BaixaAConfirmar } from '../casar/baixasDaLinha'
import { ehDinheiroDeOutro, type PorDocumento } from './donoDoDocumento'
import { textoDaDistancia, textoDoFuncionario } from './folha'
import { nomeiaNoTexto } from './memo'
import type { LinhaLida, LinhaNaTela, Razao } from './tipos'

/** De quem é o título: o fornecedor da despesa, ou o cliente da fatura. */
export interface SobreOTitulo {
  nome?: string
  documento?: string
  empresaId?: string
  deFolha?: boolean
  doEvento?: boolean
}

const forte = (texto: string): Razao => ({ texto, forte: true })
const fraca = (texto: string): Razao => ({ texto, forte: false })

/**
 * Positive when the bank brought less than the title asks. The line is taken without its sign
 * because money going out is negative: a title of 10000 and a line of -9500 give 500, and a line
 * of -10300 gives -300.
 */
const diferencaDe = (candidato: Candidato, linha: LinhaLida) => candidato.valorCentavos - Math.abs(linha.valorCentavos)

function razaoDoValor(diferenca: number): Razao {
  if (!diferenca) return forte('mesmo valor, ao centavo')
  const quanto = formatarCentavos(Math.abs(diferenca))
  return fraca(`o banco trouxe ${quanto} ${diferenca > 0 ? 'a menos (desconto?)' : 'a mais (juros/multa?)'}`)
}

/**
 * The same document is strong proof; a name found in the memo is only weak. When the document is
 * missing or differs, the name is still tried. ehABaixaCerta uses the mere presence of a reason as
 * a yes, so returning one for a mismatch would change the highlight too.
 */
function razaoDoDono({ documento, memo }: LinhaLida, dono: SobreOTitulo): Razao | null {
  if (documento && documento.digitos === limparDocumento(dono.documento))
    return forte(`mesmo ${documento.tipo} do ${documento.tipo === 'CNPJ' ? 'fornecedor/cliente' : 'favorecido'}`)
  return dono.nome && nomeiaNoTexto(dono.nome, memo) ? fraca('mesmo favorecido') : null
}

interface DeQuem {
  cadastrados: PorDocumento
  sobreOTitulo: (titulo: Candidato) => SobreOTitulo
}

/** A que se destaca: o valor exato que saiu desta conta, ou o nome de quem o recebeu, se não há outra dele que a linha também possa pagar. */
export function ehABaixaCerta(
  baixa: BaixaAConfirmar,
  linha: LinhaLida & Pick<LinhaNaTela, 'aConfirmar' | 'candidatos' | 'recados'>,
  { cadastrados, sobreOTitulo }: DeQuem,
): boolean {
  const [primeira, outra] = linha.aConfirmar
  const [dono, { parteDaFolha, valorExato, deOutraConta }] = [sobreOTitulo(baixa), baixa]
  // De várias partes da folha de um mês, qualquer uma serve.
  if (parteDaFolha) return baixa === primeira && linha.aConfirmar.every(um => um.parteDaFolha === parteDaFolha)
  // With two baixas to confirm neither is highlighted, not even an exact one: the choice is left
  // to the person.
  if (outra || ehDinheiroDeOutro(linha, dono, cadastrados)) return false
  // An exact value that left another account does not count as exact here.
  const [exata, ehDele] = [valorExato && !deOutraConta, !!razaoDoDono(linha, dono)]
  if (exata && ehDele) return true
  // Against an exact baixa only candidates of exact value compete; against one known just by its
  // owner, any candidate of that owner does. So an exact baixa of 10000 keeps its highlight beside
  // a candidate of 9000 from the owner the line names.
  const haOutraDele = linha.candidatos.some(um => (um.valorExato || !exata) && !!razaoDoDono(linha, sobreOTitulo(um)))
  // The exact value is enough by itself. The owner alone also requires that there be no recados.
  return !haOutraDele && (exata || (ehDele && !linha.recados.length))
}

/**
 * Absent reasons come out as false, null or undefined and are filtered at the end. "Único título"
 * needs both the suggestion and a single exact candidate, since the suggestion may have been
 * chosen by owner among several of equal value.
 */
export const razoesDoCandidato = (candidato: Candidato, linha: LinhaNaTela, sobre: SobreOTitulo): Razao[] =>
  [
    linha.funcionario && sobre.deFolha && forte(`${textoDoFuncionario(linha.funcionario)} — é a folha`),
    razaoDoValor(diferencaDe(candidato, linha)),
    fraca(textoDaDistancia(candidato.distanciaDias)),
    razaoDoDono(linha, sobre),
    linha.sugestaoUnica?.id === candidato.id &&
      linha.candidatos.filter(um => um.valorExato).length === 1 &&
      forte('único título em aberto com este valor'),
  ].filter(razao => !!razao)

/**
 * Unlike for a candidate, a value that differs is simply not mentioned.
 */
export const razoesDaBaixa = (baixa: Candidato, linha: LinhaNaTela, sobre: SobreOTitulo): Razao[] =>
  [
    baixa.valorExato && razaoDoValor(0),
    linha.funcionario && sobre.deFolha && forte(textoDoFuncionario(linha.funcionario)),
    fraca(`baixa lançada em ${diaBr(baixa.data)}`),
    razaoDoDono(linha, sobre),
  ].filter(razao => !!razao)

/** As da primeira proposta, que é a que a lista mostra. */
export function razoesDaProposta(linha: LinhaNaTela, sobreOTitulo: (titulo: Candidato) => SobreOTitulo): Razao[] {
  const baixa = linha.aConfirmar[0]
  const candidato = linha.candidatos[0]
  if (baixa) return razoesDaBaixa(baixa, linha, sobreOTitulo(baixa))
  if (candidato) return razoesDoCandidato(candidato, linha, sobreOTitulo(candidato))
  // A payroll part with an empty list of reasons returns that empty list; the category's motive is
  // used only when there is no payroll part.
  return linha.folha[0]?.razoes ?? (linha.categoriaSugerida ? [fraca(linha.categoriaSugerida.motivo)] : [])
}

/**
 * The difference decides the ending. For a title of 10000, a line of -9500 announces a discount of
 * 500 and a line of -10300 announces 300 in charges.
 */
export function textoAoConfirmar(candidato: Candidato, linha: LinhaLida, { doEvento }: SobreOTitulo = {}): string {
  const diferenca = diferencaDe(candidato, linha)
  const [valor, quanto] = [linha.valorCentavos, diferenca].map(centavos => formatarCentavos(Math.abs(centavos)))
  const fica = `"${candidato.descricao}" fica ${candidato.lado === 'fatura' ? 'recebida' : 'paga'} em ${diaBr(linha.data)} (a data do banco), com ${valor}`
  const { encargosCentavos } = candidato
  const deAtraso = encargosCentavos ? `, dos quais ${formatarCentavos(encargosCentavos)} são multa e juros` : ''
  // With doEvento the difference is left out and the text says nothing stays open. Late charges
  // already included in the candidate are mentioned only in this branch.
  if (!diferenca || doEvento) return `${fica}${deAtraso}. Nada fica em aberto.`
  return diferenca > 0
    ? `${fica}. Os ${quanto} que faltam viram DESCONTO registrado no título — some do em aberto com motivo.`
    : `${fica}. Os ${quanto} a mais entram como juros/multa no título.`
}
