import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, estaEmRemessa } from '../../despesa'
import { DADOS_DE_PAGAMENTO, type Fornecedor } from '../../fornecedores/tipos'
import { pagamentosDaDespesa } from '../../saldoDaDespesa'
import { chaveDeAntes, chaveTrocada, type RegistroDaTroca } from '../chavesTrocadas'

/** Diz, de cada fornecedor, se a chave ou a conta dele mudou depois do último pagamento, até ao fim do dia. */
export async function trocasDosFornecedores(
  t: Transacao,
  raiz: string,
  ids: readonly string[],
  dia: Dia,
): Promise<string[]> {
  if (!ids.length) return []
  const fimDoDia = limitesDoPeriodo({ de: dia, ate: dia }).ate
  const registros = await t.buscar<RegistroDaTroca & { docId: string }>(`${raiz}/logs`, {
    filtros: [['docId', 'in', [...ids]]],
  })
  const trocas = registros
    .filter(um => um.quando <= fimDoDia && DADOS_DE_PAGAMENTO.some(dado => chaveDeAntes(um, dado) !== undefined))
    .toSorted((a, b) => (a.quando < b.quando ? -1 : 1))
  const textos: string[] = []
  for (const [fornecedorId, dele] of agruparPor(trocas, ({ docId }) => docId)) {
    const fornecedor = await t.ler<Fornecedor>(`${raiz}/fornecedores/${fornecedorId}`)
    if (!fornecedor) continue
    const contas = await t.buscar<Despesa>(`${raiz}/despesas`, { filtros: [['fornecedorId', '==', fornecedorId]] })
    const pagamentos = contas.flatMap(pagamentosDaDespesa).flatMap(({ em }) => (em <= dia ? em : []))
    const ultimo = pagamentos.sort().at(-1)
    const desde = { instante: ultimo ? limitesDoPeriodo({ de: ultimo, ate: ultimo }).de : '', aprovada: false }
    const [trocada] = DADOS_DE_PAGAMENTO.flatMap(dado => {
      const troca = chaveTrocada(fornecedor, desde, dele, dado)
      return troca ? { ...troca.trocas.at(-1)!, oQue: dado === 'chavePix' ? 'A chave Pix' : 'A conta bancária' } : []
    })
    if (!trocada) continue
    const { oQue, em, por } = trocada
    const depois = ultimo ? ', depois do último pagamento' : ''
    textos.push(`${oQue} de ${fornecedor.nome} mudou em ${dataHoraBrAs(em)}, por ${por}${depois}.`)
  }
  return textos
}

/** O boleto já diz a quem se paga, e a chave que foi num arquivo conferiu-se ao gerá-lo. */
const pagaPelosDadosDoFornecedor = (despesa: Despesa) =>
  !!despesa.fornecedorId && !despesa.linhaDigitavel && !estaEmRemessa(despesa)

/**
 * O que se paga no aplicativo do banco não passa pela conferência do arquivo: ouve-o quem registra o pagamento. Um golpe que se
 * descobre logo ainda se devolve.
 */
export async function avisosDeQuemRecebe(
  t: Transacao,
  raiz: string,
  despesas: readonly Despesa[],
  pagasEm: Dia,
): Promise<string[]> {
  const ids = new Set(despesas.filter(pagaPelosDadosDoFornecedor).map(({ fornecedorId }) => fornecedorId!))
  const trocas = await trocasDosFornecedores(t, raiz, [...ids], pagasEm)
  return trocas.map(troca => `${troca} Confirme com o fornecedor que recebeu este, no telefone que já tinha.`)
}
