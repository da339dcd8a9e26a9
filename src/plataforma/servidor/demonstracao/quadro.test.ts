/**
 * O que quem abre a demonstração lê em cada tela, em dois instantes. Para ver todos os números, e de que são feitos:
 *
 *   QUADRO=1 npx vitest run src/plataforma/servidor/demonstracao/quadro.test.ts
 *
 * Noutro instante: QUADRO="2027-03-10 09:00".
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { quadroDeFerias } from '@/afastamentos/ferias/quadroDeFerias'
import type { Ferias } from '@/afastamentos/tipos'
import { primeirosDaLista, quemSeMostra } from '@/cadastro/demonstracao/primeiros'
import { SITUACOES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import { type DocumentoDaPessoa, situacaoDosPapeis } from '@/cadastro/papeis/situacaoDosPapeis'
import { completudeDaFicha } from '@/cadastro/prazos/completude'
import { prazosDaFicha, resumoDasFerias } from '@/cadastro/prazos/prazosDaFicha'
import { type PrazoDoDp, rotuloDoPrazo } from '@/cadastro/prazos/tiposDePrazo'
import type { Prestador } from '@/cadastro/prestador'
import { filaDosVigilantes } from '@/cadastro/regularidade/filaDosVigilantes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Chamado, STATUS_EM_ABERTO } from '@/campo/chamados/chamado'
import { diasEntre, mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { AMBIENTE_DE_DEMONSTRACAO, QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerVagas } from '@/escalas/agenda/servidor/lerVagas'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { planoDoLimiteLegal } from '@/escalas/lotar/limiteLegal'
import { contagensDaFila } from '@/esocial/central/mensagens'
import type { EventoEsocial } from '@/esocial/tipos'
import { ehGrave } from '@/financeiro/alertas/ContasAtrasadas'
import { type PedidoNaCaixa, rotulosDosTipos, type TipoDeAprovacao } from '@/financeiro/aprovar/caixa/caixa'
import { diasDeEspera } from '@/financeiro/aprovar/caixa/listaDePedidos'
import { conciliacoesAbertas } from '@/financeiro/conciliacao/abertas'
import type { SessaoDeConciliacao } from '@/financeiro/conciliacao/casar/tipos'
import { extratosAtrasados } from '@/financeiro/conciliacao/extratos/frescorDoExtrato'
import type { ExtratoImportado } from '@/financeiro/conciliacao/tipos'
import { fluxoDasContasAPagar } from '@/financeiro/projecao/movimentos'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { COLECAO_DECIMOS_FECHADOS, type DecimoFechado, O_QUE_A_PARCELA_PAGA } from '@/folha/decimo/decimoFechado'
import { documentosVencidos } from '@/paineis/cartoes/dp/documentosVencidos'
import { separarPorVencimento, vencidoDesde } from '@/paineis/cartoes/financeiro/lancamentos'
import { saldoConciliado } from '@/paineis/cartoes/financeiro/useSaldoEmCaixa'
import { vencidoPorCliente } from '@/paineis/cartoes/financeiro/vencidoPorCliente'
import { lerPedidosDoPortal, pedidoNaVisao } from '@/portal/pedidos/fila'
import type { PedidoDoPortal } from '@/portal/pedidos/tipos'
import { abrirNoInstante, type CasaDeExemplo } from './paraTestes'

// The hook opens and fills a whole demonstration, and the first test to ask a question pays for
// its calculation, so both limits are raised.
vi.setConfig({ testTimeout: 400_000, hookTimeout: 400_000 })

/**
 * Written without seconds or time zone, which beforeAll adds. The two instants sit on either side
 * of the new year: the last full month is 2026-11 in this one and 2026-12 in the next.
 */
const DEZEMBRO = '2026-12-29 15:00'
const JANEIRO = '2027-01-04 07:00'

/** O número da tela, e de que ele é feito. */
type Medida = number | [valor: number, feitoDe: readonly string[]]

/**
 * One row of the table: what is measured, the accepted range and how to get the number. Both
 * bounds are included, so equal bounds demand an exact value. A NaN fails either comparison, and
 * the measures use that to report a figure they could not find.
 */
interface Linha {
  tela: string
  /** Em reais, os valores em dinheiro. */
  entre: readonly [minimo: number, maximo: number]
  medir: (casa: CasaDeExemplo) => Medida | Promise<Medida>
}

/**
 * A range that starts at zero also refuses negative numbers, and ate(0) accepts nothing but zero.
 */
const ate = (maximo: number) => [0, maximo] as const
const soma = (valores: readonly number[]) => valores.reduce((total, valor) => total + valor, 0)
/**
 * Rounds to a whole cent before dividing: 12345.6 cents become 123.46.
 */
const reais = (centavos: number) => Math.round(centavos) / 100

/**
 * One text per group, the largest group first: a, b, b gives "2 b" and then "1 a". Groups of the
 * same size keep the order in which they were formed, because the sort is stable.
 */
const contados = <T>(lista: readonly T[], chave: (um: T) => string): string[] =>
  [...agruparPor(lista, chave)]
    .sort((a, b) => b[1].length - a[1].length)
    .map(([nome, deles]) => `${deles.length} ${nome}`)

/**
 * The number is the length of the whole list, not the number of groups.
 */
const contar = <T>(lista: readonly T[], chave: (um: T) => string): Medida => [lista.length, contados(lista, chave)]

/**
 * Keeps the groups in the order they were formed and names ten members at most. The count in front
 * still covers the whole group, so twelve members read as 12 followed by ten names.
 */
const comQuem = <T>(lista: readonly T[], chave: (um: T) => string, quem: (um: T) => string): Medida => [
  lista.length,
  [...agruparPor(lista, chave)].map(
    ([nome, deles]) => `${deles.length} ${nome}: ${deles.slice(0, 10).map(quem).join('; ')}`,
  ),
]

/**
 * Brings the requests that list the administrator among their approvers, so what waits for
 * somebody else stays out of every row built on it.
 */
const aprovacoes = ({ ler }: CasaDeExemplo) =>
  ler<PedidoNaCaixa>('aprovacoes', ['aprovadores', 'array-contains', QUEM_ENTRA.admin.uid])

/** O que há por fazer: um de cada, e a cada um se chega pela tela inicial ou por um número do menu. */
const aprovacoesDe = (tipo: TipoDeAprovacao) => async (casa: CasaDeExemplo) =>
  contar(
    (await aprovacoes(casa)).filter(um => um.tipo === tipo),
    ({ titulo }) => titulo,
  )
/**
 * The condition picks the deadlines and the text tells them apart. The deadlines themselves are
 * calculated once per instant and shared with the rows on overdue and upcoming ones.
 */
const prazosPorFazer = (e: (prazo: PrazoDoDp) => boolean) => async (casa: CasaDeExemplo) =>
  contar((await casa.prazos()).prazos.filter(e), ({ sobre, frase }) => `${sobre}: ${frase}`)

/**
 * A lower bound of one makes an empty list a failure here: the example must leave that work to be
 * done. The row on earlier holidays is the opposite and accepts only zero.
 */
const POR_FAZER: readonly Linha[] = [
  {
    tela: 'Por fazer: vagas de amanhã',
    entre: [1, 2],
    async medir({ servidor, hoje }) {
      // Only the first day of the answer is measured. The assertions below need it to exist; an
      // empty answer makes the test throw.
      const [dia] = await lerVagas(servidor.banco, AMBIENTE_DE_DEMONSTRACAO, somarDias(hoje, 1))
      return [dia!.totalVagos, dia!.porPosto.map(({ nome, vagos }) => `${nome}: ${vagos}`)]
    },
  },
  {
    tela: 'Por fazer: medições a faturar',
    entre: [1, 1],
    medir: async casa =>
      contar(
        (await casa.aFaturar()).itens.filter(({ origem }) => origem === 'medicao'),
        ({ descricao }) => descricao,
      ),
  },
  {
    tela: 'Por fazer: compras de benefício por aprovar',
    entre: [1, 1],
    medir: aprovacoesDe('beneficio'),
  },
  { tela: 'Por fazer: compras por aprovar', entre: [1, 1], medir: aprovacoesDe('compra') },
  {
    tela: 'Por fazer: eventos que o governo recusou',
    entre: [1, 1],
    medir: prazosPorFazer(({ frase }) => frase.includes('o governo recusou')),
  },
  {
    tela: 'Por fazer: férias perto do limite',
    entre: [1, 2],
    medir: prazosPorFazer(({ tipo }) => tipo === 'ferias-concessivo'),
  },
  {
    tela: 'Por fazer: documentos de vigilante a vencer',
    entre: [1, 12],
    // Here vencendo is already a count, while vencidos from the same function is a list, which is
    // why the row on expired documents can name them and this one gives the bare number.
    medir: async ({ ler, hoje }) => documentosVencidos(await ler<Funcionario>('funcionarios'), hoje).vencendo,
  },
  {
    tela: 'Por fazer: linhas do banco por conciliar',
    entre: [3, 3],
    async medir({ ler, hoje }) {
      const abertas = conciliacoesAbertas(await ler<SessaoDeConciliacao>('conciliacoes'), hoje)
      // Adds up the pending lines and not the reconciliations: two open ones with 2 and 1 lines
      // left give 3.
      return [soma(abertas.map(({ pendentes }) => pendentes)), abertas.map(({ texto }) => texto)]
    },
  },
  {
    tela: 'Férias: pessoas de quem não se sabe o que tiraram antes',
    entre: [0, 0],
    async medir({ ler, hoje }) {
      const [fichas, registros] = [await ler<Funcionario>('funcionarios'), await ler<Ferias>('ferias')]
      return contar(quadroDeFerias({ hoje, fichas, registros }).semAsDeAntes, ({ nome }) => nome)
    },
  },
  {
    tela: 'Por fazer: chamados de clientes',
    entre: [1, 1],
    medir: async ({ ler }) =>
      contar(await ler<Chamado>('chamados', ['status', 'in', STATUS_EM_ABERTO]), ({ titulo }) => titulo),
  },
]

/** O que a lista e a ficha dizem destas pessoas, e não deviam ter o que dizer. */
async function avisosDosPrimeiros({ ler, lotacoes, hoje }: CasaDeExemplo): Promise<Medida> {
  const fichas = await ler<Funcionario>('funcionarios')
  const ferias = agruparPor(await ler<Ferias>('ferias'), ({ funcionarioId }) => funcionarioId)
  // Holds active postings only; the full list is still needed below to know who had one before.
  const noPosto = lotacaoAtivaPorPessoa(lotacoes)
  const primeiros = primeirosDaLista(fichas, hoje)
  const avisos = fichas
    .filter(({ id }) => primeiros.has(id))
    .flatMap(ficha => {
      // Someone with no holiday records gets an empty list and is still assessed, from the
      // admission date.
      const dasFerias = resumoDasFerias(ficha.admissao, ferias.get(ficha.id) ?? [], hoje)
      const prazos = prazosDaFicha(ficha, { hoje, ferias: dasFerias }).map(({ texto }) => texto)
      const lotacao = noPosto.get(ficha.id)
      // Lacking an active posting is a notice only for someone who has a posting on record. A
      // person who appears in none of them is not reported.
      const ficouSemPosto = !lotacao && lotacoes.some(um => um.funcionarioId === ficha.id) ? ['sem posto'] : []
      // Equal entry and exit hours, such as 07:00 to 07:00, are reported for the active posting
      // alone.
      const diaInteiro = lotacao && lotacao.horaEntrada === lotacao.horaSaida ? ['entra e sai à mesma hora'] : []
      return [...prazos, ...ficouSemPosto, ...diaInteiro].map(texto => `${ficha.nome}: ${texto}`)
    })
  // Counts notices and not people: one person with two deadlines and no post adds three.
  return [avisos.length, avisos]
}

async function pastasIncompletas({ ler, hoje }: CasaDeExemplo): Promise<Medida> {
  const fichas = await ler<Funcionario>('funcionarios')
  // Groups the papers by person first, so each record is checked against its own; a person with
  // none is measured with an empty list.
  const papeis = agruparPor(await ler<DocumentoDaPessoa>('funcionarios_documentos'), um => um.funcionarioId)
  const mostradas = quemSeMostra(fichas, hoje)
  const incompletas = fichas
    .filter(({ id }) => mostradas.has(id))
    .flatMap(ficha => {
      const { percentual } = completudeDaFicha(ficha, situacaoDosPapeis(ficha, papeis.get(ficha.id) ?? [], hoje))
      // Either reason is enough: 95 % without a photo is listed, and so is 89 % with one. Exactly
      // 90 % with a photo passes.
      return percentual < 90 || !ficha.fotoUrl
        ? `${ficha.nome}: ${percentual} %${ficha.fotoUrl ? '' : ', sem foto'}`
        : []
    })
  return [incompletas.length, incompletas]
}

/**
 * Months are counted back from the current one, so 1 is the last full month. A missing line or
 * column gives NaN and not zero, so that it fails as a figure not found instead of passing for a
 * margin.
 */
const margemNaDre = (mesesAtras: number) => async (casa: CasaDeExemplo) =>
  (await casa.dre())('ind:margem-liquida', mesAnterior(casa.mes, mesesAtras))?.pct ?? Number.NaN

/**
 * Adds the share of revenue that each payroll category takes: 60,000 and 18,000 on a revenue of
 * 100,000 give 60 + 18 = 78, inside a range of 70 to 85.
 */
const folhaNaReceita =
  (mesesAtras: number) =>
  async (casa: CasaDeExemplo): Promise<Medida> => {
    const celula = await casa.dre()
    const mes = mesAnterior(casa.mes, mesesAtras)
    // A month without revenue becomes zero, and the division below then yields NaN or an infinity,
    // which no range accepts. A category without a cell counts as zero, so it adds nothing to the
    // sum.
    const receita = celula('receita-bruta', mes)?.valorCentavos ?? 0
    const partes = [...Object.values(CATEGORIAS_DA_PONTE), CATEGORIA_DA_FOLHA_SEM_POSTO].map(
      id => [id, (100 * (celula(`cat:${id}`, mes)?.valorCentavos ?? 0)) / receita] as const,
    )
    return [soma(partes.map(([, pct]) => pct)), partes.map(([id, pct]) => `${id} ${pct.toFixed(1)} %`)]
  }

const devedores = async ({ emAberto, hoje }: CasaDeExemplo) => vencidoPorCliente((await emAberto()).faturas, hoje)
/**
 * The expenses become flow items first, because those are what gets split by due date; just the
 * overdue part is kept.
 */
const vencidas = async ({ emAberto, hoje }: CasaDeExemplo) =>
  separarPorVencimento(fluxoDasContasAPagar((await emAberto()).despesas, hoje), hoje).vencido.itens
/**
 * A deadline may have no pessoaId; the empty entry is dropped before joining, so the brackets then
 * hold the date alone.
 */
const prazosDe = (qual: 'vencido' | 'vencendo') => async (casa: CasaDeExemplo) =>
  comQuem(
    (await casa.prazos()).prazos.filter(({ situacao }) => situacao === qual),
    ({ tipo }) => rotuloDoPrazo(tipo),
    ({ sobre, pessoaId, venceEm }) => `${sobre} (${[pessoaId, diaBr(venceEm)].filter(Boolean).join(', ')})`,
  )
const pedidosDoPortal =
  (visao: 'abertos' | 'vencidos') =>
  async ({ ler, hoje }: CasaDeExemplo) =>
    contar(
      // O que espera pela própria pessoa não é trabalho da empresa.
      lerPedidosDoPortal(await ler<PedidoDoPortal>('portal_pedidos')).filter(
        um => um.estado !== 'devolvido' && pedidoNaVisao(um, visao, hoje, null),
      ),
      ({ tipo, estado }) => `${tipo} (${estado})`,
    )

/**
 * Every row is measured at every instant, so a range has to hold both at the end of December and
 * at the start of January. A change to the example data that suits one date can break the other.
 */
const QUADRO: readonly Linha[] = [
  {
    tela: 'Painel Financeiro: margem do último mês',
    entre: [5, 12],
    medir: async casa => (await casa.painelFinanceiro()).resultado.margemPct,
  },
  {
    tela: 'Painel Financeiro: meses que o aviso diz estarem sem folha',
    entre: ate(0),
    medir: async casa => contar((await casa.painelFinanceiro()).semFolha, mes => mes),
  },
  { tela: 'DRE: margem do último mês', entre: [5, 12], medir: margemNaDre(1) },
  { tela: 'DRE: margem do penúltimo mês', entre: [5, 12], medir: margemNaDre(2) },
  {
    tela: 'DRE: folha e benefícios, em % da receita do último mês',
    entre: [70, 85],
    medir: folhaNaReceita(1),
  },
  {
    tela: 'DRE: folha e benefícios, em % da receita do penúltimo mês',
    entre: [70, 85],
    medir: folhaNaReceita(2),
  },
  {
    tela: 'Painel Financeiro: reais de diferença para a DRE, no mês em que mais diferem',
    entre: ate(0),
    async medir(casa) {
      const celula = await casa.dre()
      // Compares the two latest months of the panel, for which the DRE must have columns.
      const meses = (await casa.painelFinanceiro()).seisMeses.slice(-2).map(({ mes, resultadoCentavos }) => {
        // A month missing from the DRE becomes NaN, and Math.max returns NaN if any argument is
        // NaN, so a matching month cannot hide it.
        const naDre = celula('resultado', mes)?.valorCentavos ?? Number.NaN
        return { mes, diferenca: Math.abs(reais(resultadoCentavos - naDre)) }
      })
      return [Math.max(...meses.map(um => um.diferenca)), meses.map(um => `${um.mes}: ${um.diferenca}`)]
    },
  },
  {
    tela: 'Contas a Pagar: reais do 13º deste ano e do anterior que faltam ou sobram',
    entre: ate(0),
    async medir({ ler }) {
      // Only closed instalments have a total to compare with; the accounts are then matched to
      // each by day and company.
      const fechados = await ler<DecimoFechado>(COLECAO_DECIMOS_FECHADOS, ['situacao', '==', 'fechada'])
      const contas = (await ler<Despesa>('despesas')).filter(
        ({ usoDaProvisao, descricao = '', status }) =>
          usoDaProvisao && descricao.startsWith('13º') && status !== 'Cancelada',
      )
      const porDia = fechados.map(({ pagamentoEm, empresaId, parcela, totais }) => {
        // An account counts on the day it was paid or, while it has no payment date, on the day it
        // falls due.
        const doDia = contas.filter(
          um => (um.dataPagamento || um.dataVencimento) === pagamentoEm && um.empresaId === empresaId,
        )
        // Positive when the accounts exceed what the instalment pays, negative when they fall
        // short: 1,010.00 in accounts against 1,000.00 gives 10.00.
        const diferenca = soma(doDia.map(um => um.valorCentavos)) - totais[O_QUE_A_PARCELA_PAGA[parcela]]
        return { diferenca, texto: `${pagamentoEm} ${empresaId} ${parcela}: ${reais(diferenca)}` }
      })
      // Absolute values are added, so an excess in one company cannot cancel a shortfall in
      // another: +10 and -10 make 20, not 0.
      return [reais(soma(porDia.map(um => Math.abs(um.diferenca)))), porDia.map(um => um.texto)]
    },
  },
  {
    tela: 'Painel Financeiro: nota do checkup',
    entre: [75, 100],
    medir: async casa => {
      const { nota, itens } = await casa.checkup()
      return [nota, itens.map(({ gravidade, texto }) => `${gravidade}: ${texto}`)]
    },
  },
  {
    tela: 'Saldo em caixa',
    entre: [400_000, 1_500_000],
    // The accounts were read when the demonstration opened, so this measure needs no query and
    // returns its value directly.
    medir({ contas, hoje }) {
      const { totalCentavos, porConta } = saldoConciliado(contas, hoje)
      return [reais(totalCentavos), porConta.map(um => `${um.apelido} ${reais(um.valorCentavos)}`)]
    },
  },
  {
    tela: 'Quem cobrar: reais vencidos',
    entre: ate(120_000),
    medir: async casa => {
      const devem = await devedores(casa)
      const feitoDe = devem.map(um => `${um.clienteId} ${reais(um.vencidoCentavos)} há ${um.maiorAtrasoDias} dias`)
      return [reais(soma(devem.map(um => um.vencidoCentavos))), feitoDe]
    },
  },
  { tela: 'Quem cobrar: clientes', entre: [1, 4], medir: async casa => (await devedores(casa)).length },
  {
    tela: 'Quem cobrar: dias da mais antiga',
    entre: ate(45),
    // The leading zero is for when nobody owes: Math.max over an empty list is -Infinity, which
    // would fall below the range.
    medir: async casa => Math.max(0, ...(await devedores(casa)).map(um => um.maiorAtrasoDias)),
  },
  {
    tela: 'Painel do Faturamento: a faturar',
    entre: [1, 3],
    // The number is the one the card shows; the items only explain it and are not what is counted.
    medir: async casa => {
      const { quantidade, itens } = await casa.aFaturar()
      return [quantidade, itens.map(um => `${um.descricao}: ${reais(um.brutoCentavos)}`)]
    },
  },
  {
    tela: 'Painel do Faturamento: reais a faturar',
    entre: ate(40_000),
    medir: async casa => reais((await casa.aFaturar()).centavos),
  },
  {
    tela: 'Contas a pagar vencidas',
    entre: ate(2),
    medir: async casa => contar(await vencidas(casa), ({ descricao }) => descricao),
  },
  {
    tela: 'Contas a pagar vencidas: dias da mais antiga',
    entre: ate(10),
    // Zero stands when nothing is overdue. A date whose distance cannot be worked out becomes NaN
    // and fails the row.
    medir: async casa =>
      Math.max(0, ...(await vencidas(casa)).map(um => diasEntre(vencidoDesde(um), casa.hoje) ?? Number.NaN)),
  },
  {
    tela: 'Aprovações',
    entre: [2, 8],
    medir: async casa =>
      contar(
        await aprovacoes(casa),
        um => `${rotulosDosTipos[um.tipo]}: ${um.titulo}, há ${diasDeEspera(um, casa.hoje)} dias`,
      ),
  },
  {
    tela: 'Aprovações: dias da mais antiga',
    entre: ate(5),
    // There is no leading zero here: with no requests the result is -Infinity, and the row fails
    // on an empty list as well.
    medir: async casa => Math.max(...(await aprovacoes(casa)).map(um => diasDeEspera(um, casa.hoje) ?? Number.NaN)),
  },
  { tela: 'Prazos do DP: vencidos', entre: ate(5), medir: prazosDe('vencido') },
  { tela: 'Prazos do DP: vencendo', entre: ate(30), medir: prazosDe('vencendo') },
  {
    tela: 'Central do eSocial: por aprovar e enviar',
    entre: ate(5),
    medir: async ({ ler }) => {
      // The query brings the events in an open situation, and contagensDaFila narrows them to
      // those counted below.
      const abertos = await ler<EventoEsocial>('esocial_eventos', ['situacao', 'in', [...SITUACOES_EM_ABERTO]])
      return contar(contagensDaFila(abertos).paraEnviar, um => `${um.codigo} ${um.empresaId} (${um.situacao})`)
    },
  },
  {
    tela: 'Pré-folha: pessoas com alerta',
    entre: ate(25),
    medir: async casa => {
      const comAlerta = (await casa.preFolha()).linhas.filter(({ marcadores }) => marcadores.includes('com-alerta'))
      // The number counts people, the breakdown counts marks. Someone with three marks is one in
      // the first and three in the second, so the parts can add up to more than the whole.
      return [
        comAlerta.length,
        contados(
          comAlerta.flatMap(({ marcadores }) => marcadores),
          um => um,
        ),
      ]
    },
  },
  {
    tela: 'Pré-folha: o que impede fechar',
    entre: ate(0),
    // Counts findings and not the people in them: one that touches twelve people is 1, with the
    // first five cases named.
    medir: async casa =>
      contar(
        (await casa.preFolha()).checkup.achados.filter(({ nivel }) => nivel === 'impede'),
        ({ texto, casos }) => `${texto} ${casos.slice(0, 5).join(', ')}`,
      ),
  },
  {
    tela: 'Agenda da Escala: vagas desta semana',
    entre: ate(5),
    medir: async casa => {
      const linhas = (await casa.agenda()).filter(({ vagos }) => vagos > 0)
      // Adds the open places of all posts: two posts with 2 and 1 give 3. Posts with none were
      // filtered out so that the breakdown names just those lacking someone.
      return [soma(linhas.map(({ vagos }) => vagos)), linhas.map(({ posto, vagos }) => `${posto.nome}: ${vagos}`)]
    },
  },
  {
    tela: 'Agenda da Escala: turnos desta semana por publicar',
    entre: ate(0),
    medir: async casa => soma((await casa.agenda()).map(({ aPublicar }) => aPublicar)),
  },
  {
    tela: 'Escalas: lotações acima do limite semanal',
    entre: [11, 11],
    medir({ lotacoes, hoje }) {
      // When there is no plan, the empty defaults bring the count to zero, and the row, which
      // demands exactly 11, fails.
      const { grupos = [], mudarDeEscala = [], semProposta = [] } = planoDoLimiteLegal(lotacoes, hoje) ?? {}
      const acima = [...grupos, ...mudarDeEscala]
      const feitoDe = acima.map(um => `${um.tipoJornada} ${um.entrada}–${um.saidaAtual}: ${um.escalaIds.length}`)
      // Counts postings and not groups. Those without a proposal enter the number but not the
      // breakdown, so the listed counts may add up to less.
      return [soma(acima.map(um => um.escalaIds.length)) + semProposta.length, feitoDe]
    },
  },
  { tela: 'Pedidos do portal: em aberto', entre: ate(12), medir: pedidosDoPortal('abertos') },
  { tela: 'Pedidos do portal: vencidos', entre: ate(1), medir: pedidosDoPortal('vencidos') },
  {
    tela: 'Documentos vencidos',
    entre: ate(3),
    medir: async ({ ler, hoje }) =>
      contar(
        documentosVencidos(await ler<Funcionario>('funcionarios'), hoje).vencidos,
        um => `${um.nome}: ${um.documento}`,
      ),
  },
  {
    tela: 'Regularidade dos vigilantes: sem a data de um documento',
    entre: ate(0),
    medir: async ({ ler, hoje }) =>
      contar(
        filaDosVigilantes(await ler<Funcionario>('funcionarios'), await ler<Prestador>('prestadores'), hoje).filter(
          ({ situacao }) => situacao === 'sem-data',
        ),
        ({ nome }) => nome,
      ),
  },
  { tela: 'Colaboradores: avisos nos dez primeiros', entre: ate(0), medir: avisosDosPrimeiros },
  {
    tela: 'Colaboradores: dos vinte primeiros, sem foto ou com a pasta incompleta',
    entre: ate(0),
    medir: pastasIncompletas,
  },
  {
    tela: 'Extrato atrasado, no alto de todas as telas',
    entre: ate(0),
    async medir({ ler, contas, hoje, dp }) {
      const extratos = await ler<ExtratoImportado>('extratos_importados')
      // Late statements that ehGrave does not consider serious may exist without failing this row.
      return contar(extratosAtrasados(contas, hoje, dp, extratos).filter(ehGrave), ({ texto }) => texto)
    },
  },
]

const pedido = process.env.QUADRO
/**
 * The value 1 keeps the two usual instants; any other is read as a list separated by commas, such
 * as "2027-03-10 09:00,2027-04-01 08:00".
 */
const instantes = pedido && pedido !== '1' ? pedido.split(',') : [DEZEMBRO, JANEIRO]

// Each instant has its own demonstration, shared by all its tests, so an answer calculated for one
// row serves the next.
describe.each(instantes)('em %s', instante => {
  let casa: CasaDeExemplo
  beforeAll(async () => {
    // Turns "2027-01-04 07:00" into 2027-01-04T07:00:00-03:00. The trim allows a space after the
    // comma between instants.
    casa = await abrirNoInstante(new Date(`${instante.trim().replace(' ', 'T')}:00-03:00`))
  })
  afterAll(async () => {
    vi.useRealTimers()
    // If opening failed, casa is undefined, and the optional call keeps the cleanup from adding an
    // error of its own. The clock has been restored by then, even if closing fails.
    await casa?.servidor.fechar()
  })

  // Prints the row with a mark for inside or outside the range and its breakdown indented below.
  // It asserts nothing; a NaN gets the mark for outside.
  const dizer = (tela: string, valor: number, [minimo, maximo]: Linha['entre'], feitoDe: readonly string[]) =>
    process.stdout.write(
      [
        `${valor >= minimo && valor <= maximo ? '✓' : '✗'} ${instante} · ${tela}: ${valor.toLocaleString('pt-BR')} (de ${minimo} a ${maximo})`,
        ...feitoDe.map(um => `      ${um}`),
        '',
      ].join('\n'),
    )

  // The tests are registered before casa has a value; each reads it only when it runs, after
  // beforeAll has finished.
  for (const { tela, entre, medir } of [...QUADRO, ...POR_FAZER])
    test(tela, async () => {
      const medida = await medir(casa)
      // Brings both forms of a measure to one: a bare number gets an empty breakdown.
      const [valor, feitoDe] = Array.isArray(medida) ? medida : [medida, []]
      // With QUADRO set the test ends here, before the assertions, so a number out of range is
      // shown without failing and the whole table can be read.
      if (pedido) return dizer(tela, valor, entre, feitoDe)
      // The breakdown goes along as the message, so a failure tells what the number is made of.
      expect(valor, feitoDe.join('\n')).toBeGreaterThanOrEqual(entre[0])
      expect(valor, feitoDe.join('\n')).toBeLessThanOrEqual(entre[1])
    })
})
