/*
 * Generates the example documents of eSocial months that are already past their deadline. For each
 * company it takes the closed payrolls and 13th salaries, builds the statements, and sends them
 * through a rehearsal of the government in the order remuneration, payments, closing. One
 * rehearsal is shared by all the months of a company, so later months read the events that earlier
 * ones left there. The months must therefore run from oldest to newest, and the rehearsal's
 * documents are collected after the last one.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { type EncargosDaEmpresa, encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { comAsLinhas } from '@/folha/calculo/registrosDaFolha'
import { DECIMO_COM_LINHAS, type DecimoFechado } from '@/folha/decimo/decimoFechado'
import { sePagouNoMes } from '@/folha/fechamento/partesDoPagamento'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada } from '@/folha/folhaFechada'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { semIndefinidos } from '../eventos/servidor/mesa'
import { chaveDaCorrente } from '../eventos/servidor/rascunhos'
import { ensaioDosExemplos } from '../servidor/governo/ensaio/ensaioDosExemplos'
import type { EventoEsocial, TotalizadorDoEsocial } from '../tipos'
import { registroDoPeriodo } from './conferirPeriodo'
import { todosOsDemonstrativos } from './demonstrativos'
import { comCadaRecibo, comOMesEmQueSeDeclarou, demonstrativosDasPagasAntes } from './feriasPagasAntes'
import { type EntradaDaRemuneracao, montarS1200, montarS1210, montarS1299 } from './montarPeriodicos'
import { type Demonstrativo, nomeDoPeriodo } from './periodo'
import { planoDoPeriodo } from './planoDoPeriodo'
import { fatoDaProposta, impede, type Proposta } from './proposta'

const PLANO_DE_SAUDE = { cnpjOperadora: '11444777000161', registroAns: '999001' }
/**
 * In centavos: R$ 120,00.
 */
const SALARIO_A_MENOS = 120_00
const DIA_DO_PRAZO = '15'

/**
 * The defaults come before the spread, so the event may replace them, while the key comes after it
 * and is always computed here. The id joins code and fact, as in S-1299_empresa-servicos_2026-11.
 */
const rascunho = <E extends object>(
  empresaId: string,
  fato: string,
  evento: Omit<EventoEsocial<E>, 'id' | 'situacao'>,
): EventoEsocial<E> => ({
  id: `${evento.codigo}_${fato}`,
  ambiente: 'falso',
  empresaId,
  versao: 1,
  situacao: 'rascunho',
  operacao: 'original',
  ...evento,
  chave: chaveDaCorrente(evento.codigo, 'falso', empresaId, fato),
})

/** Como se a folha de uma pessoa tivesse sido corrigida depois de enviada. */
function declararAMenos(remuneracoes: readonly Proposta<EntradaDaRemuneracao>[]): void {
  // Takes the middle proposal: with five, index 2. An empty list finds nothing, and a first item
  // of R$ 120,00 or less stays as it is. The item is changed in place, so this has to run before
  // the drafts are made from the proposals.
  const salario = remuneracoes[Math.floor(remuneracoes.length / 2)]?.entrada.demonstrativos[0]?.itens[0]
  if (salario && salario.vrRubrCentavos > SALARIO_A_MENOS) salario.vrRubrCentavos -= SALARIO_A_MENOS
}

/** Cada mês fechado na folha cujo prazo já passou foi enviado e aceito. */
function mesesDaEmpresa(empresa: Empresa, hoje: Dia, acervo: Acervo) {
  const daEmpresa = <T>(colecao: string) =>
    acervo<T & { id: string; empresaId?: string }>(colecao).filter(({ empresaId }) => empresaId === empresa.id)
  const folhas: FolhaFechada[] = comAsLinhas(
    daEmpresa<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
    acervo<never>(FOLHA_COM_LINHAS.linhas),
  )
  const decimos: DecimoFechado[] = comAsLinhas(
    daEmpresa<DecimoFechado>(DECIMO_COM_LINHAS.colecao),
    acervo<never>(DECIMO_COM_LINHAS.linhas),
  )
  const dp = acervo<{ id: string; empresas?: EncargosDaEmpresa[] }>('config').find(({ id }) => id === 'dp')
  const comuns = {
    empresa,
    pessoas: mapaPorId(acervo<Funcionario>('funcionarios')),
    tabela: daEmpresa<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas),
    encargos: encargosDaEmpresa([empresa], dp ?? null, empresa.id),
    baseLegal: fonteDaBase(),
  }
  const ferias = acervo<Ferias>('ferias')
  const ensaio = ensaioDosExemplos(empresa, acervo)
  // Asks the rehearsal again at each call, so the answer includes what has been sent up to that
  // moment.
  const guardados = <T>(colecao: string) =>
    ensaio.documentos().flatMap(doc => (doc.colecao === colecao ? ({ id: doc.id, ...doc.dados } as T) : []))

  // Cada folha serve a dois meses: o dela, e o seguinte, se só nele se pagou.
  const feitos = new Map<FolhaFechada | DecimoFechado, Demonstrativo[]>()
  // Keyed by the object itself, so a payroll used in two months is computed once, at its first
  // use. The result is fixed then: the vacation receipts reflect the events stored at that time.
  function demonstrativosDe(um: FolhaFechada | DecimoFechado): Demonstrativo[] {
    const prontos = feitos.get(um) ?? fazer(um)
    feitos.set(um, prontos)
    return prontos
  }
  function fazer(um: FolhaFechada | DecimoFechado): Demonstrativo[] {
    // A 13th salary has a year and no competencia, and that is what tells the two types apart.
    if (!('competencia' in um)) return todosOsDemonstrativos({ ...comuns, folhas: [], decimos: [um] })
    const comOMes = comOMesEmQueSeDeclarou(guardados(COLECOES_DO_ESOCIAL.eventos))
    return [
      ...todosOsDemonstrativos({ ...comuns, folhas: comCadaRecibo([um], comOMes) }),
      ...demonstrativosDasPagasAntes(um, ferias, comuns.pessoas),
    ]
  }

  // Sends one month and returns its record. The closing needs to know whether payments went out,
  // and the record needs the events and totals of all three sendings, so these steps can't change
  // places.
  function enviar(perApur: Mes, comDiferenca: boolean): CompetenciaDoEsocial {
    // Times fall on the 9th of the following month, before the deadline day: 2026-11 at 13:10
    // gives 2026-12-09T13:10:00.000Z.
    const as = (hora: string) => `${proximaCompetencia(perApur)}-09T${hora}:00.000Z`
    // A November payroll paid on 5 December enters twice: in November for what was earned, in
    // December for what was paid.
    const doMes = {
      folhas: folhas.filter(um => um.competencia === perApur || um.pagamentoEm?.startsWith(perApur)),
      decimos: decimos.filter(um => sePagouNoMes(um, perApur)),
    }
    const demonstrativos = [...doMes.folhas, ...doMes.decimos].flatMap(demonstrativosDe)
    const dados = { ...comuns, ...doMes, perApur, demonstrativos, eventos: [] }
    const { remuneracoes, pagamentos } = planoDoPeriodo(dados)
    if (comDiferenca) declararAMenos(remuneracoes)
    const rascunhos = <E extends object>(propostas: Proposta<E>[]) =>
      propostas.flatMap(proposta => {
        // One blocking pendency is enough to leave the proposal out. The pendencies are taken off
        // so that they don't end up inside the event.
        const { pendencias, ...evento } = proposta
        return pendencias.some(impede)
          ? []
          : rascunho(empresa.id, fatoDaProposta(proposta), { ...evento, criadoEm: as('13:00') })
      })
    ensaio.enviar(rascunhos(remuneracoes), montarS1200, as('13:10'))
    // What was sent is kept because the closing declares whether the month had payments: an empty
    // list makes evtPgtos false.
    const pagos = ensaio.enviar(rascunhos(pagamentos), montarS1210, as('13:20'))
    const entrada = {
      perApur,
      evtRemun: true,
      evtPgtos: pagos.length > 0,
      evtInfoComplPer: false,
      transDCTFWeb: false,
    }
    const fechamento = {
      codigo: 'S-1299',
      competencia: perApur,
      rotulo: nomeDoPeriodo(perApur),
      referencia: { tipo: 'mes' },
      entrada,
    }
    ensaio.enviar([rascunho(empresa.id, `${empresa.id}_${perApur}`, fechamento)], montarS1299, as('14:00'))
    const totalizadores = guardados<TotalizadorDoEsocial>(COLECOES_DO_ESOCIAL.totalizadores).filter(
      ({ competencia }) => competencia === perApur,
    )
    // The plan was made with an empty event list; here the stored events replace it, since eventos
    // comes after the spread.
    return registroDoPeriodo(
      { ...dados, totalizadores, eventos: guardados(COLECOES_DO_ESOCIAL.eventos) },
      'falso',
      as('14:01'),
    )
  }

  // A month enters once the 15th of the next one is strictly before today. On 2027-01-04, November
  // passes (2026-12-15) and December doesn't (2027-01-15). Sorting the texts puts the months in
  // date order, which both the sending and the choice of the last month rely on.
  const enviados = folhas
    .map(({ competencia }) => competencia)
    .filter(mes => `${proximaCompetencia(mes)}-${DIA_DO_PRAZO}` < hoje)
    .sort()
  // For the other company this is false, and with no month sent it is undefined; neither equals a
  // month, so nothing is under-declared.
  const comDiferenca = empresa.id === SERVICOS && enviados.at(-1)
  // Runs before the return reads the rehearsal's documents; otherwise the events of these months
  // would be absent from them.
  const registros = enviados.map(mes => enviar(mes, mes === comDiferenca))
  return [
    ...ensaio.documentos(),
    ...registros.map(registro =>
      documento(COLECOES_DO_ESOCIAL.competencias, semIndefinidos(registro) as CompetenciaDoEsocial),
    ),
  ]
}

/** Os meses que já venceram, nas duas empresas. Só o último de uma delas tem uma diferença por ver. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento', 'afastamentos/decimo', 'esocial/ambiente', 'esocial/rubricas'],
  gerar: (hoje, acervo) =>
    acervo<Empresa>('empresas').flatMap(ficha => {
      // The same block goes into the stored company and into the calculations, so both see the
      // same health plan.
      const esocial = { ...ficha.esocial, planoDeSaude: PLANO_DE_SAUDE }
      return [documento('empresas', { id: ficha.id, esocial }), ...mesesDaEmpresa({ ...ficha, esocial }, hoje, acervo)]
    }),
}
