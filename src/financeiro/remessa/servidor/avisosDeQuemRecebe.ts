import type { Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import { type ContaFinanceira, ehCaixa } from '../../contas/tipos'
import { type DeQuemE, fornecedorDaDespesa } from '../../fornecedores/fornecedorDaDespesa'
import { DADOS_DE_PAGAMENTO, type Fornecedor } from '../../fornecedores/tipos'
import { pagamentosNoPeriodo } from '../../saldoDaDespesa'
import { chaveDeAntes, chaveTrocada, type RegistroDaTroca } from '../chavesTrocadas'

/** O último dia em que se pagou pela chave ou pela conta dele: um boleto, ou dinheiro de um caixa, não diz que ela é boa. */
async function ultimoPagamento(t: Transacao, raiz: string, ids: string[], ate: Dia): Promise<Dia | undefined> {
  const caixas = mapaPorId((await t.buscar<ContaFinanceira>(`${raiz}/contas_financeiras`)).filter(ehCaixa))
  const contas = await t.buscar<Despesa>(`${raiz}/despesas`, { filtros: [['fornecedorId', 'in', ids]] })
  return contas
    .filter(({ linhaDigitavel }) => !linhaDigitavel)
    .flatMap(conta => pagamentosNoPeriodo(conta, undefined, ate))
    .flatMap(({ em, contaBancariaId }) => (caixas.has(contaBancariaId ?? '') ? [] : em))
    .sort()
    .at(-1)
}

/** Diz, do fornecedor de cada conta, se a chave ou a conta bancária dele mudou depois do último pagamento, até ao fim do dia. */
export async function trocasDosFornecedores(
  t: Transacao,
  raiz: string,
  despesas: readonly DeQuemE[],
  dia: Dia,
): Promise<string[]> {
  const porFornecedor = agruparPor(despesas, ({ fornecedorId }) => fornecedorId!)
  const ids = [...porFornecedor.keys()]
  if (!ids.length) return []
  const fimDoDia = limitesDoPeriodo({ de: dia, ate: dia }).ate
  const registros = await t.buscar<RegistroDaTroca & { docId: string }>(`${raiz}/logs`, {
    filtros: [['docId', 'in', ids]],
  })
  const trocas = registros
    .filter(um => um.quando <= fimDoDia && DADOS_DE_PAGAMENTO.some(dado => chaveDeAntes(um, dado) !== undefined))
    .toSorted((a, b) => (a.quando < b.quando ? -1 : 1))
  const textos: string[] = []
  for (const [id, dele] of agruparPor(trocas, ({ docId }) => docId)) {
    // Apagado o cadastro, a conta paga-se pelos dados do que se fez de novo.
    const fornecedor =
      (await t.ler<Fornecedor>(`${raiz}/fornecedores/${id}`)) ??
      fornecedorDaDespesa(porFornecedor.get(id)![0]!, await t.buscar<Fornecedor>(`${raiz}/fornecedores`))
    if (!fornecedor) continue
    const ultimo = await ultimoPagamento(t, raiz, [id, fornecedor.id], dia)
    const desde = { instante: ultimo ? limitesDoPeriodo({ de: ultimo, ate: ultimo }).de : '', aprovada: false }
    const [trocada] = DADOS_DE_PAGAMENTO.flatMap(dado => {
      const troca = chaveTrocada(fornecedor, desde, dele, dado)
      return troca ? { ...troca.trocas.at(-1)!, oQue: dado === 'chavePix' ? 'A chave Pix' : 'A conta bancária' } : []
    })
    if (!trocada) continue
    const { oQue, em, por } = trocada
    const depois = ultimo ? ', depois do último pagamento por Pix ou transferência' : ''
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
  const trocas = await trocasDosFornecedores(t, raiz, despesas.filter(pagaPelosDadosDoFornecedor), pagasEm)
  return trocas.map(troca => `${troca} Confirme com o fornecedor que recebeu este, no telefone que já tinha.`)
}
