/*
 * Reads live what a person's termination settlement needs and calculates it in the browser. The
 * lotações come first, since the other searches are built from them, and the time records wait for
 * those searches. The parts are joined into one reading, which stays null while a part is loading
 * or an error stands. useAcerto then hands it to apurarAcerto and returns a settlement, a message,
 * or neither while data is still coming.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useAusenciasDoVale } from '@/beneficios/politica/useAusenciasDoVale'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import type { Funcionario } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Dia, ehDiaIso, type Periodo } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { periodoDoPonto } from '@/folha/calculo/registrosDaFolha'
import { useContagensDosAfastamentos } from '@/folha/calculo/useContagensDosAfastamentos'
import { useDiarias, useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useOQueContaNasFerias } from '../ferias/useOQueContaNasFerias'
import { type Acerto, apurarAcerto, faltaNaRemuneracao, periodoDepoisDaSaida, recusaDoAcerto } from './apurarAcerto'
import { type PontoDaPessoa, periodoPagoNoutroSistema, SEM_PONTO } from './mediaPeloPonto'
import { buscaDasLotacoes, buscasDoAcerto, juntarRegistrosDoAcerto } from './registrosDoAcerto'

const NAO_LEU_O_PONTO =
  'Não foi possível ler o ponto, a lotação ou as ausências desta pessoa — o mês da saída não pôde ser apurado.'
const NAO_LEU_OS_LANCAMENTOS =
  'Não foi possível ler os lançamentos do mês ou o 13º fechado — a folha não pode ser conferida assim.'
const SEM_INTERNET = 'Sem internet não dá para calcular o acerto: ele aparece quando a conexão voltar.'

/** O Financeiro não lê dados de saúde: vê o termo sem eles, e não o confirma. */
const DE_SAUDE = ['ocorrencias_detalhe', 'afastamentos_inss']

/**
 * Chooses the sentence by the start of the collection's name. Only `escalas` must match whole: a
 * longer name beginning with it falls through to the general sentence at the end.
 */
function fraseDaFalha(colecao: string): string {
  if (/^(lancamentos|decimos)/.test(colecao)) return NAO_LEU_OS_LANCAMENTOS
  if (/^(escalas$|ocorrencias|ferias|postos|contratos|turnos|diarias_do_mes)/.test(colecao)) return NAO_LEU_O_PONTO
  return 'Não foi possível ler as folhas fechadas, o adiantamento, os afastamentos ou as convenções — o acerto não pôde ser calculado.'
}

const restricoesDa = ({ filtros }: Busca) => filtros.map(filtro => onde(...filtro))

/** As horas da pessoa num período; nulas, até chegarem todas. */
function usePontoDaPessoa(periodo: Periodo | null, funcionarioId: string) {
  const { registros, ...doPonto } = useRegistrosDoPonto(periodo, funcionarioId)
  const { diarias, ...dasDiarias } = useDiarias(periodo, funcionarioId)
  const semNenhum = !periodo
  const lidas = dasDiarias.carregando ? null : diarias
  const ponto = useMemo((): PontoDaPessoa | null => {
    // A null period answers at once with SEM_PONTO, so a stretch that does not apply never holds
    // the settlement back. The caller also passes null while its searches load, and so must not
    // take this value as final until they end.
    if (semNenhum) return SEM_PONTO
    if (!registros || !lidas) return null
    // Empty lists mean the records were read and hold nothing for this person; null means they
    // have not arrived.
    return { batidas: registros.pontos.get(funcionarioId) ?? [], diarias: lidas.get(funcionarioId) ?? [] }
  }, [semNenhum, registros, lidas, funcionarioId])
  return {
    ponto,
    carregando: doPonto.carregando || dasDiarias.carregando,
    erro: doPonto.erro ?? dasDiarias.erro ?? dasDiarias.semAcesso,
  }
}

/** Ao vivo. Nada vem enquanto faltar uma parte: meia leitura daria um termo errado, ou nenhuma garantia. */
function useLeituraDoAcerto(funcionarioId: string, competencia: string, desligamento: Dia, hoje: Dia) {
  const lotacoes = useColecaoConferida('escalas', ...restricoesDa(buscaDasLotacoes(funcionarioId)))
  // While the lotações load, each search still calls its hook, only on semColecao. The number of
  // hook calls stays the same between renders, as React requires, and no collection is read with
  // filters built from half the data.
  const leituras = buscasDoAcerto(funcionarioId, competencia, lotacoes.data).map(busca => ({
    ...busca,
    // biome-ignore lint/correctness/useHookAtTopLevel: as buscas são sempre as mesmas, na mesma ordem
    ...useColecaoConferida(lotacoes.carregando ? semColecao : busca.colecao, ...restricoesDa(busca)),
  }))
  const { convencoes: biblioteca, ...daBiblioteca } = useConvencoes()
  const registros = useMemo(
    () => juntarRegistrosDoAcerto(leituras),
    // biome-ignore lint/correctness/useExhaustiveDependencies: uma dependência por busca
    leituras.map(({ data }) => data),
  )
  const lendo = lotacoes.carregando || daBiblioteca.carregando || leituras.some(({ carregando }) => carregando)
  // The period depends on the closed payrolls among the records, so it cannot be asked for until
  // the searches finish.
  const doPonto = useRegistrosDoPonto(lendo ? null : periodoDoPonto(competencia, registros.fechadas), funcionarioId)
  const ponto = doPonto.registros
  // Two more stretches of time records: the one paid in another system, before the exit, and the
  // one after it. Either may be null once the searches are done, when there is nothing to read.
  const deAntes = usePontoDaPessoa(lendo ? null : periodoPagoNoutroSistema(registros, desligamento), funcionarioId)
  const depois = usePontoDaPessoa(lendo ? null : periodoDepoisDaSaida(desligamento, hoje), funcionarioId)
  const ausencias = useMemo(() => ponto?.ocorrencias.get(funcionarioId) ?? [], [ponto?.ocorrencias, funcionarioId])
  const { efeitos: efeitosNosVales, ...dosVales } = useAusenciasDoVale(competencia, ausencias)
  const { contagens, ...dosAfastamentos } = useContagensDosAfastamentos({ funcionarioId }, registros.todasAsZeradas)
  const faltas = useOQueContaNasFerias([funcionarioId])
  const diasQueFaltou = faltas.de(funcionarioId)
  // Offline, a pending read may never finish, so waiting turns into an error. With these parts
  // already loaded, losing the connection raises nothing and the settlement stays on screen.
  const semRede =
    !useTemServidor() && (lendo || doPonto.carregando || deAntes.carregando || depois.carregando || faltas.carregando)
  // Lacking access to the health collections is tolerated, but an actual read error on them still
  // counts as a failure.
  const falha = leituras.find(
    ({ colecao, erro: erroAoLer, semAcesso }) => erroAoLer || (semAcesso && !DE_SAUDE.includes(colecao)),
  )
  // The first cause wins: no connection, then a failed search, then the time records and absences,
  // and last the library of conventions. A search refused for lack of access shows its own message
  // before the general one.
  const erro = semRede
    ? SEM_INTERNET
    : falha
      ? (falha.semAcesso ?? fraseDaFalha(falha.colecao))
      : ((doPonto.erro || deAntes.erro || depois.erro || dosVales.erro || dosAfastamentos.erro || faltas.erro) &&
          NAO_LEU_O_PONTO) ||
        daBiblioteca.erro
  const { ponto: pontoDeAntes } = deAntes
  const { ponto: pontoDepois } = depois
  const esperando = lendo || dosVales.carregando || dosAfastamentos.carregando || faltas.carregando
  // The parts are listed one by one as dependencies, so the object changes, and the settlement is
  // recalculated, only when one of them does.
  const leitura = useMemo(
    () =>
      erro || esperando || !ponto || !pontoDeAntes || !pontoDepois
        ? null
        : {
            registros: { ...registros, efeitosNosVales, contagens },
            ponto,
            biblioteca,
            diasQueFaltou,
            pontoDeAntes,
            pontoDepois,
          },
    [
      erro,
      esperando,
      registros,
      efeitosNosVales,
      contagens,
      ponto,
      biblioteca,
      diasQueFaltou,
      pontoDeAntes,
      pontoDepois,
    ],
  )
  // While `erro` is empty, a search without access can only be one of the health collections, as
  // the others would have set it.
  return { leitura, erro, semDadosDeSaude: leituras.some(({ semAcesso }) => semAcesso) }
}

/** Sem `acerto` nem `erro`, ainda se está lendo. */
export function useAcerto(func: Funcionario, desligamento: Dia) {
  const hoje = diaDeHoje()
  const baseLegal = useFonteDaBase()
  // The exit day 2026-10-20 gives 2026-10. A day that is not valid, such as one half typed, falls
  // back to the current month so the searches still get a real one.
  const competencia = (ehDiaIso(desligamento) ? desligamento : hoje).slice(0, 7)
  const { leitura, erro, semDadosDeSaude } = useLeituraDoAcerto(func.id, competencia, desligamento, hoje)
  const apurado = useMemo((): { acerto?: Acerto; erro?: string | null } => {
    // The refusal comes before the reading is looked at, so it shows without waiting for data.
    // With no refusal and no reading, `erro` is empty, which callers take as still loading.
    const recusa = recusaDoAcerto(func, desligamento)
    if (recusa || !leitura) return { erro: recusa }
    // A failure of class 'unavailable' gives neither settlement nor message, and the next change
    // in the reading runs the calculation again. Other failures become a sentence on screen.
    try {
      const acerto = apurarAcerto(leitura, { func, desligamento, hoje }, baseLegal)
      const falta = faltaNaRemuneracao(acerto)
      return falta ? { erro: falta } : { acerto }
    } catch (falha) {
      // O cabeçalho de um fechamento pode chegar um instante antes da linha dele.
      return classeDoErro(falha) === 'unavailable'
        ? {}
        : { erro: `Não consegui calcular o acerto (${motivoDoErro(falha)}).` }
    }
  }, [leitura, func, desligamento, hoje, baseLegal])
  return {
    acerto: apurado.acerto,
    leitura,
    registros: leitura?.registros,
    erro: erro || apurado.erro,
    semDadosDeSaude,
    baseLegal,
  }
}
