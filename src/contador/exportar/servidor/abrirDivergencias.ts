/*
 * Reacts to a change in an invoice or expense by building its accounting entries before and after,
 * and opens a divergence in each company and month where they differ. `fatosDe` prepares both
 * versions, and the loop then visits every month that either one touches. A closed month gets a
 * divergence of its own, per title or for the whole month; a month still open is handed to
 * `abrirDivergenciaDoLote`, which acts only if a lot was already generated. Event time decides
 * which write prevails, so a late or repeated event doesn't replace a newer one.
 */
import type { Banco } from '@nuvem/servidor/banco'
import type { Disparo } from '@nuvem/servidor/funcoes/funcao'
import { mesBr } from '@/data/calendario/textos'
import { type ContratoDaEmpresa, empresaDaFatura } from '@/data/empresa/faturas'
import { type Despesa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Fatura } from '@/faturamento/tipos'
import type { Titulo } from '@/financeiro/conciliacao/casar/tipos'
import { umaDespesa, umaFatura } from '@/financeiro/conciliacao/casar/titulo'
import { type FaturaGuardada, type TituloGuardado, tituloDaColecao } from '@/financeiro/periodo/tituloDaColecao'
import { DIVERGENCIAS, type DivergenciaDaCentral, FECHAMENTOS } from '../../valores/tipos'
import { ehContaDaFolha, type FatoContabil, fatosContabeisDaDespesa, fatosContabeisDaFatura } from '../fatosContabeis'
import { type FechamentoDoContador, idDoFechamento } from '../mesFechado'
import { EXPORTACOES } from '../tipos'
import { abrirDivergenciaDoLote } from './divergenciaDoLote'
import { lerCategorias } from './lerLivroDoMes'

const comoTitulo = (colecao: string, guardado: TituloGuardado): Titulo =>
  colecao === 'despesas'
    ? umaDespesa(guardado as Despesa)
    : umaFatura(tituloDaColecao<Fatura>(colecao, guardado as FaturaGuardada))

const nomeDoTitulo = ({ lado, registro }: Titulo): string =>
  lado === 'fatura' ? `A fatura ${registro.numero || 'sem número'}` : `A conta a pagar “${nomeDaDespesa(registro)}”`

/**
 * Reduces entries to category, side and amount. A new description, day or cost centre is therefore
 * not a difference.
 */
const noLivro = (fatos: FatoContabil[]): string =>
  JSON.stringify(fatos.map(({ partidas }) => partidas.map(({ categoria, dc, valor }) => [categoria, dc, valor])))

/**
 * Credit notes subtract: an invoice of 100000 cents with a 20000 note in the same month shows as
 * 80000.
 */
const emReais = (fatos: FatoContabil[]): string =>
  formatarCentavos(
    fatos.reduce((soma, { origem, valor }) => soma + (origem.tipo === 'nota_credito' ? -valor : valor), 0),
  )

/**
 * Expects lists already known to differ, so an equal total can only mean that the legs moved
 * between categories or withholding.
 */
function oQueHouve(eram: FatoContabil[], ficaram: FatoContabil[], mes: string): string {
  if (!eram.length) return `entrou em ${mes} depois de fechado o mês (${emReais(ficaram)})`
  if (!ficaram.length) return `saiu de ${mes} depois de fechado o mês (${emReais(eram)})`
  const como =
    emReais(eram) === emReais(ficaram) ? 'categoria ou retenção' : `de ${emReais(eram)} para ${emReais(ficaram)}`
  return `mudou em ${mes} depois de fechado o mês (${como})`
}

/** O alvo das divergências que são do mês inteiro, e não de um título. */
const [DA_FOLHA, DA_LEI_DO_PAGAMENTO] = ['folha', 'retencao-no-pagamento']

/**
 * Depois de fechado o mês, uma por título; antes disso, se já saiu num lote, uma só. A que o contador já aceitou reabre com a
 * mudança seguinte.
 */
export async function abrirDivergencias(banco: Banco, disparo: Disparo<TituloGuardado>): Promise<void> {
  const { ambiente, colecao, id: docId } = disparo
  // One side is empty when the title was created or deleted.
  const [antes, depois] = [disparo.antes, disparo.depois].map(um => um && comoTitulo(colecao, um))
  const raiz = `orgs/${ambiente}`
  const criadaEm = disparo.em.toISOString()
  const fechados = await banco.buscar<FechamentoDoContador>(`${raiz}/${FECHAMENTOS}`)
  // With no closed month and no lot, there is nothing a change could contradict.
  if (!fechados.length && !(await banco.contar(`${raiz}/${EXPORTACOES}`))) return
  // Both versions use this same plan, so a change in the plan itself is not taken for a change in
  // the title.
  const categorias = await lerCategorias(banco, ambiente)

  // Returns three views of the same title: `fatos` has everything, `nosLotes` leaves payroll out
  // because lots never carry it, and `pelaNota` ignores the withholding set at payment.
  async function fatosDe(titulo: Titulo | null | undefined) {
    if (!titulo) return { empresaId: '', fatos: [], pelaNota: [], nosLotes: [] }
    if (titulo.lado === 'despesa') {
      const fatos = fatosContabeisDaDespesa(titulo.registro, categorias)
      const nosLotes = ehContaDaFolha(titulo.registro) ? [] : fatos
      return { empresaId: titulo.registro.empresaId, fatos, pelaNota: fatos, nosLotes }
    }
    const fatura = titulo.registro
    const { empresaId, contratoId } = fatura
    // The contract is read only when the invoice doesn't name its company.
    const contrato =
      !empresaId && contratoId ? await banco.ler<ContratoDaEmpresa>(`${raiz}/contratos/${contratoId}`) : null
    const doContrato = new Map(contrato ? [[contrato.id, contrato]] : [])
    const fatos = fatosContabeisDaFatura(fatura, categorias)
    return {
      empresaId: empresaDaFatura(fatura, doContrato),
      fatos,
      nosLotes: fatos,
      pelaNota: fatosContabeisDaFatura({ ...fatura, retencoesNoPagamento: undefined }, categorias),
    }
  }
  const versoes = [await fatosDe(antes), await fatosDe(depois)]
  // Either version is enough: an expense that has just left payroll must still not show its name
  // or amount.
  const daFolha = [antes, depois].some(um => um?.lado === 'despesa' && ehContaDaFolha(um.registro))
  const nome = nomeDoTitulo((depois ?? antes)!)

  // The map built from these pairs removes repeats. A title moved from October to November lists
  // both months, and one moved between companies lists both companies.
  const meses = versoes.flatMap(({ empresaId, fatos }) =>
    empresaId ? fatos.map(({ mes }) => [idDoFechamento(empresaId, mes), { empresaId, competencia: mes }] as const) : [],
  )
  for (const [id, { empresaId, competencia }] of new Map(meses)) {
    // A version counts only for the company it belonged to. When a title goes from company A to B,
    // A sees it leave and B sees it enter.
    const doMes = (quais: 'fatos' | 'pelaNota' | 'nosLotes') =>
      versoes.map(um => (um.empresaId === empresaId ? um[quais].filter(({ mes }) => mes === competencia) : []))
    const mudou = ([eram = [], ficaram = []]: FatoContabil[][]) => noLivro(eram) !== noLivro(ficaram)
    const fechado = fechados.find(um => um.id === id)
    // A change made before the closing is already part of the closed month, so it matters only to
    // the lots.
    if (!fechado || criadaEm < fechado.fechadoEm) {
      if (mudou(doMes('nosLotes'))) await abrirDivergenciaDoLote(banco, ambiente, { empresaId, competencia }, criadaEm)
      continue
    }
    const [eram = [], ficaram = []] = doMes('fatos')
    if (!mudou([eram, ficaram])) continue
    // If the entries differ but `pelaNota` doesn't, the only thing that moved is the withholding
    // at payment.
    const mes = mesBr(competencia)
    // Da folha não sai nome nem valor, e as centenas de contas dela dão uma divergência só. Na virada de uma lei, o mesmo
    // acontece a cada fatura que se paga.
    const [alvo, resumo] = daFolha
      ? [DA_FOLHA, `As contas da folha de ${mes} mudaram depois de fechado o mês.`]
      : mudou(doMes('pelaNota'))
        ? [docId, `${nome} ${oQueHouve(eram, ficaram, mes)}.`]
        : [
            DA_LEI_DO_PAGAMENTO,
            `Faturas de ${mes} foram pagas com outra retenção, a da lei do dia do pagamento. O próximo lote de ${mes} traz as correções.`,
          ]
    // The target is part of the key, so payroll expenses of the same month share one document,
    // while other titles get one each.
    const caminho = `${raiz}/${DIVERGENCIAS}/${empresaId}__${competencia}__${colecao}__${alvo}`
    // Reading and writing together keeps the newest event. An equal time also stops here, so a
    // repeated delivery can't reopen what was settled. The payment-law divergence is written once
    // and then left as it is.
    await banco.transacao(async t => {
      const guardada = await t.ler<DivergenciaDaCentral>(caminho)
      if (guardada && (alvo === DA_LEI_DO_PAGAMENTO || guardada.criadaEm >= criadaEm)) return
      t.gravar(caminho, {
        empresaId,
        competencia,
        colecao,
        docId: alvo,
        resumo,
        criadaEm,
        origem: 'mes_fechado',
        situacao: 'aberta',
      } satisfies Omit<DivergenciaDaCentral, 'id'>)
    })
  }
}
