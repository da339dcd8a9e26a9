/*
 * Decides whether one invoice passes the filters chosen on the billing screen.
 * faturaPassaNosFiltros joins the registration, period, status, money and search tests with &&,
 * and an empty filter lets the invoice through. The context supplies what the invoice lacks:
 * today's date, the posts of a contract and the client's name and CNPJ. The cobrador filter plays
 * no part here.
 */
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { resumoDoDinheiroDaFatura } from '../fatura/dinheiroDaFatura'
import { faturaContestada } from '../fatura/faturaContestada'
import { competenciaDaFatura, recebimentosNoPeriodo } from '../fatura/faturaNoTempo'
import { lerSituacaoDaFatura } from '../fatura/situacaoDaFatura'
import { faixaDeIdade, lerVencimento } from '../fatura/vencimento'
import type { Fatura } from '../tipos'
import { type FiltrosDaCentral, SEM_CATEGORIA, type SimOuNao } from './filtrosDaCentral'
import { tipoDeOrigem } from './origemDaFatura'

type ClienteDaBusca = Pick<Cliente, 'nome' | 'cnpj'> | undefined

export interface ContextoDosFiltros {
  hoje: Dia
  postosDoContrato: (contratoId: string) => readonly string[]
  cliente: (id: string) => ClienteDaBusca
}

/**
 * Shorter digit runs would match too many CNPJs: a search for 1-23 has three digits and is
 * compared with the text only.
 */
const MINIMO_DE_DIGITOS = 4

/** Onde a busca procura. A lista o guarda: tirar o acento de milhares de faturas a cada tecla a faria engasgar. */
export const alvoDaBusca = (fatura: Fatura, cliente: ClienteDaBusca) => ({
  texto: normalizarTexto(
    [fatura.numero, fatura.descricao, fatura.observacao, cliente?.nome, cliente?.cnpj, fatura.competencia].join(' '),
  ),
  cnpj: soDigitos(cliente?.cnpj),
})

/**
 * Prepares the search term once and returns a test to run over many targets. Searching 1.23-45
 * yields the digits 12345, which are found in 12.345.678/0001-90 although the punctuation differs.
 */
export function buscaDeFaturas(q: string): (alvo: ReturnType<typeof alvoDaBusca>) => boolean {
  const procurado = normalizarTexto(q.trim())
  const digitos = soDigitos(q)
  return ({ texto, cnpj }) =>
    texto.includes(procurado) || (digitos.length >= MINIMO_DE_DIGITOS && cnpj.includes(digitos))
}

/**
 * An empty choice accepts both; 'nao' passes exactly when tem is false.
 */
const confere = (escolha: SimOuNao, tem: boolean) => !escolha || (escolha === 'sim') === tem

/**
 * A posto matches by the invoice's own postoId or through the posts of its contract. The '-'
 * category selects invoices that have none.
 */
function passaNoCadastro(fatura: Fatura, filtros: FiltrosDaCentral, contexto: ContextoDosFiltros): boolean {
  const { cliente, contrato, posto, centro, categoria } = filtros
  return (
    (!cliente || fatura.clienteId === cliente) &&
    (!contrato || fatura.contratoId === contrato) &&
    (!centro || fatura.centroCustoId === centro) &&
    (!categoria || (fatura.categoriaId || SEM_CATEGORIA) === categoria) &&
    (!posto ||
      fatura.postoId === posto ||
      (!!fatura.contratoId && contexto.postosDoContrato(fatura.contratoId).includes(posto)))
  )
}

const DATA_DO_FILTRO = {
  competencia: competenciaDaFatura,
  emissao: (fatura: Fatura) => diaNoFuso(fatura.dataEmissao),
  vencimento: (fatura: Fatura) => lerVencimento(fatura).dia,
}

function passaNoPeriodo(fatura: Fatura, { data, de, ate }: FiltrosDaCentral): boolean {
  if (!de && !ate) return true
  // An invoice can have several receipts, so one inside the period is enough.
  if (data === 'pagamento') return recebimentosNoPeriodo(fatura, de, ate).length > 0
  const dela = DATA_DO_FILTRO[data](fatura)
  // Both bounds are cut to the length of the invoice's date: with competencia 2026-03, a start of
  // 2026-03-10 becomes 2026-03 and March passes. An empty de sorts below any text, but an empty
  // ate would refuse everything and needs its own check.
  return !!dela && dela >= de.slice(0, dela.length) && (!ate || dela <= ate.slice(0, dela.length))
}

function passaNoDinheiro(fatura: Fatura, { retencao, credito, valorMin, valorMax }: FiltrosDaCentral): boolean {
  if (!retencao && !credito && valorMin === null && valorMax === null) return true
  const { brutoCentavos, retidoCentavos, creditoCentavos } = resumoDoDinheiroDaFatura(fatura)
  return (
    confere(retencao, retidoCentavos > 0) &&
    confere(credito, creditoCentavos > 0) &&
    (valorMin === null || brutoCentavos >= valorMin) &&
    (valorMax === null || brutoCentavos <= valorMax)
  )
}

export function faturaPassaNosFiltros(
  fatura: Fatura,
  filtros: FiltrosDaCentral,
  contexto: ContextoDosFiltros,
): boolean {
  const { situacoes, origens, aging, q } = filtros
  return (
    passaNoCadastro(fatura, filtros, contexto) &&
    passaNoPeriodo(fatura, filtros) &&
    (!situacoes.length || situacoes.includes(lerSituacaoDaFatura(fatura, contexto.hoje).situacao)) &&
    (!origens.length || origens.includes(tipoDeOrigem(fatura))) &&
    confere(filtros.contestada, faturaContestada(fatura)) &&
    confere(filtros.anexo, !!fatura.anexoUrl) &&
    passaNoDinheiro(fatura, filtros) &&
    (!aging || faixaDeIdade(fatura, contexto.hoje) === aging) &&
    (!q.trim() || buscaDeFaturas(q)(alvoDaBusca(fatura, contexto.cliente(fatura.clienteId))))
  )
}
