/*
 * Builds the monthly package for the accountant: five CSV tables, a read-me in front of them, and
 * the notices about what still has to be settled. The request is first cut down to the chosen
 * company; from that cut come the month's titles, the settlements, the credit notes and the
 * summary, so the tables share one base. The notices join the closing checklist, missing payroll
 * and a warning when several companies are mixed. The result is plain data: situacaoDoPacote turns
 * it into a sentence and zipDoPacote into bytes, without recalculating anything.
 */
import { empresasDoMes } from '@/cadastro/empresas/empresasAtivas'
import type { Empresa } from '@/cadastro/tipos'
import { montarZip } from '@/data/arquivos/montarZip'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { BOM_UTF8, montarCsv } from '@/data/csv/csv'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { ComPassado } from '@/data/passado/passado'
import type { NoitesPorAcertar } from '@/eventos/livros/noitesPorAcertar'
import type { Fatura } from '@/faturamento/tipos'
import type { DiariaEnviada } from '@/folha/contas/diariasEnviadas'
import type { ContaFinanceira } from '../../contas/tipos'
import { empresasSemFolha, mesesSemFolha } from '../../custoDaFolha/mesesSemFolha'
import { nomeDaCategoriaDaLinha } from '../../demonstrativos/resumos/porCategoria'
import { classificador } from '../../plano/classificacao'
import type { CategoriaFinanceira } from '../../plano/planoDeContas'
import { type AvisoDoFechamento, checklistDoFechamento, titulosDoMes } from '../checklistDoFechamento'
import { type ArquivoDoPacote, leiameDoPacote } from './leiameDoPacote'
import { linhasDasBaixas, linhasDasNotas, linhasDasNotasDeCredito, linhasDosLancamentos } from './linhasDosTitulos'
import { resumoDoMesParaOContador } from './resumoDoMesParaOContador'

type ComNome = { id: string; nome: string }

/**
 * An absent or empty empresaId stands for the whole group. The lists arrive uncut, because
 * montarPacoteDoContador does the filtering by company and month itself.
 */
export interface PedidoDoPacote {
  competencia: Mes
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  contratos: readonly ContratoDaEmpresa[]
  categorias?: readonly CategoriaFinanceira[]
  clientes: readonly (ComNome & { cnpj?: string })[]
  postos: readonly ComNome[]
  centrosCusto: readonly ComNome[]
  contas: readonly ContaFinanceira[]
  fechadoAte?: Mes
  faturamentoFechadoAte?: Mes
  noites?: NoitesPorAcertar | null
  empresaId?: string
  empresaNome?: string
  /** Até onde vê quem o tira, se não vê tudo: o escritório não tem como saber que falta uma parte. */
  recorte?: string
  /** Também as que já fecharam: o mês pode ser de quando ainda trabalhavam. */
  empresas: readonly (Pick<Empresa, 'id' | 'nome' | 'ativo'> & ComPassado)[]
  hoje: Dia
  diarias?: readonly DiariaEnviada[]
  geradoPor?: string
}

/**
 * `arquivos` starts with the read-me and keeps the order of the numbered names. `avisos` holds
 * blocking and attention items together, told apart by `gravidade`.
 */
export interface PacoteDoContador {
  competencia: Mes
  fechada: boolean
  empresaNome?: string
  arquivos: ArquivoDoPacote[]
  avisos: AvisoDoFechamento[]
  resumo: { faturas: number; despesas: number; baixas: number }
}

/**
 * Indexes the list once and returns a lookup from id to text. A null id, an id not in the list and
 * an empty field all give '', so a row is still written when its register entry is gone.
 */
function campoDe<T extends { id: string }>(lista: readonly T[], campo: keyof T) {
  const porId = mapaPorId(lista)
  return (id: string | null | undefined) => String(porId.get(id ?? '')?.[campo] ?? '')
}

function avisosDoGrupo({ empresaId, empresas, competencia }: PedidoDoPacote): AvisoDoFechamento[] {
  // Counts the companies of that month and not those active today, so one that closed later still
  // counts. The notice needs at least two of them and no company chosen.
  const quantas = empresasDoMes(empresas, competencia).length
  if (empresaId || quantas < 2) return []
  const texto = `O pacote junta ${quantas} empresas, e a contabilidade é por CNPJ.`
  return [{ gravidade: 'atencao', texto, acao: 'Escolha a empresa no alto da tela e baixe um pacote de cada.' }]
}

/** A folha é o maior custo do mês, e depois de ele fechar não se lança mais. */
export function avisosDaFolha({ competencia, ...pedido }: PedidoDoPacote): AvisoDoFechamento[] {
  const { despesas, hoje, diarias, empresas, empresaId } = pedido
  // Both payroll checks take a list of months; here it is the single month of the package.
  const doMes = { despesas, hoje, diarias, empresas, empresaId, meses: [competencia] }
  // The two checks give different wording: a month lacking payroll altogether adds no suffix,
  // while a gap in one company adds its name, as in "da empresa Sul". Each entry becomes one
  // blocking notice.
  const quais = [
    ...mesesSemFolha(doMes).map(() => ''),
    ...empresasSemFolha(doMes).map(({ empresa }) => ` da empresa ${empresa.nome}`),
  ]
  return quais.map(daEmpresa => ({
    gravidade: 'impeditivo',
    texto: `A folha de ${mesBr(competencia)}${daEmpresa} não foi lançada no Contas a Pagar — o resultado sai maior do que é.`,
    acao: 'Lance-a antes de fechar o mês.',
  }))
}

export function montarPacoteDoContador(pedido: PedidoDoPacote): PacoteDoContador {
  const { competencia, empresaId, empresaNome } = pedido
  const contas = pedido.contas.filter(conta => passaNaEmpresa(conta.empresaId, empresaId))
  // The order of the spreads matters: the lists cut by company replace those of the request, and
  // the filtered accounts come last so that they stand. The month goes under `mes` as well because
  // the checklist reads that name, while the summary and the payroll check read `competencia`.
  const recorte = { ...pedido, ...recortarPorEmpresa({ ...pedido, empresaId }), mes: competencia, contas }
  // Narrows to the titles of the month, for the invoice and expense tables only. Settlements and
  // credit notes are taken from `recorte`, since they can belong to titles of other months, such
  // as a January invoice received in March.
  const doMes = titulosDoMes(recorte)
  const cliente = campoDe(pedido.clientes, 'nome')
  const cnpj = campoDe(pedido.clientes, 'cnpj')
  const posto = campoDe(pedido.postos, 'nome')
  const setor = campoDe(pedido.centrosCusto, 'nome')
  // Names are looked up in the full account list, so a title that points to an account outside the
  // company cut still shows its name.
  const conta = campoDe(pedido.contas, 'apelido')
  const classificar = classificador(pedido.categorias)
  function categoria(linha: Despesa) {
    const classe = classificar(linha)
    return { id: classe.categoriaId, nome: nomeDaCategoriaDaLinha(linha, classe), grupo: classe.grupo }
  }
  // The number in front fixes the reading order and the month goes into the name, as in
  // 2_notas_2025-03.csv.
  const arquivo = (nome: string, titulo: string, linhas: ArquivoDoPacote['linhas']) => ({
    nome: `${nome}_${competencia}.csv`,
    titulo,
    linhas,
  })
  const baixas = linhasDasBaixas(recorte.faturas, recorte.despesas, competencia, cliente, conta)
  const arquivos = [
    arquivo('1_resumo', 'Resultado e caixa do mes', resumoDoMesParaOContador(recorte).linhas),
    arquivo('2_notas', 'Faturas da competencia', linhasDasNotas(doMes.faturas, cliente, cnpj, conta)),
    arquivo(
      '3_despesas',
      'Despesas da competencia',
      linhasDosLancamentos(doMes.despesas, categoria, posto, setor, conta),
    ),
    arquivo('4_baixas', 'Recebimentos e pagamentos do mes', baixas),
    arquivo('5_notas_de_credito', 'Abatimentos do mes', linhasDasNotasDeCredito(recorte.faturas, competencia, cliente)),
  ]
  const fechada = competenciaFechada(competencia, pedido.fechadoAte)
  // The payroll check receives the data already cut by company. The group check needs only the
  // company list, the chosen id and the month, so it takes the request itself.
  const avisos = [...checklistDoFechamento(recorte).avisos, ...avisosDaFolha(recorte), ...avisosDoGrupo(pedido)]
  // Has to be built after the tables and notices because it describes them; it is then placed
  // first in the package.
  const leiame = arquivo('0_LEIAME', 'O que ha neste pacote', leiameDoPacote({ ...pedido, fechada, arquivos, avisos }))
  // `baixas` counts settlement rows and not titles: an invoice received in two parts within the
  // month adds two.
  return {
    competencia,
    fechada,
    empresaNome,
    avisos,
    arquivos: [leiame, ...arquivos],
    resumo: { faturas: doMes.faturas.length, despesas: doMes.despesas.length, baixas: baixas.length },
  }
}

/**
 * Being ready depends on having no notices, not on the month being closed. With three notices, one
 * of them blocking, the text is "1 pendência(s) … · 2 ponto(s) de atenção".
 */
export function situacaoDoPacote({ competencia, avisos, resumo }: PacoteDoContador): string {
  if (!avisos.length)
    return `${mesBr(competencia)} está pronto: ${resumo.faturas} nota(s), ${resumo.despesas} lançamento(s), ${resumo.baixas} baixa(s).`
  const pendencias = avisos.filter(({ gravidade }) => gravidade === 'impeditivo').length
  // A zero count leaves `false` in the array, and the filter drops it so that no stray separator
  // is printed.
  return [
    pendencias > 0 && `${pendencias} pendência(s) para resolver antes de mandar`,
    avisos.length > pendencias && `${avisos.length - pendencias} ponto(s) de atenção`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * The byte order mark goes in front of each CSV so that spreadsheets read the accents as UTF-8.
 */
export const zipDoPacote = ({ arquivos }: PacoteDoContador): Uint8Array =>
  montarZip(arquivos.map(({ nome, linhas }) => ({ nome, conteudo: BOM_UTF8 + montarCsv(linhas) })))
