/*
 * Keeps the payroll preview of one month, for one company or all, in step with its records. Once
 * they are complete, an effect builds the context, looks for a finished result in memory, then for
 * accounts kept on the device, and calculates with those at hand. The first people can appear
 * before the check-up, which needs the whole month; until then `checkup` is null. A change in any
 * input aborts the run under way and starts another, while the figures already shown for that
 * month and company stay on screen.
 */
import { comAlguemAEspera } from '@nuvem/cliente/tarefas'
import { useEffect, useMemo, useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { periodoDeApuracao } from '@/data/calendario/periodoDeApuracao'
import { useAgora } from '@/data/calendario/useAgora'
import { type Andamento, espacado } from '@/data/trabalho/emFatias'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { calcularMes, type MesCalculado } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { folhaFechadaVigente } from '../folhaFechada'
import { checkupDoMes, faltasAntigas } from './checkupDoMes'
import { useContaGuardada } from './contaGuardada'
import { usePrimeirasDeAntes } from './primeirasDeAntes'
import type { MesConferido, Previa, PreviaEmConta } from './tipos'
import { useRegistrosDaFolha } from './useRegistrosDaFolha'

const UM_MINUTO = 60_000
/** Com as contas que o aparelho guardou, acaba-se antes de alguém ler quantas faltam. */
const CONTA_RAPIDA_MS = 250

type MesEmConta = Omit<PreviaEmConta, 'carregando' | 'erro'>

/**
 * Serves both the partial month and the finished one, which puts its check-up over the null. That
 * null is also how a later run tells that what is on screen is still incomplete.
 */
function semCheckup(contexto: ContextoDaFolha, mes: MesCalculado): MesEmConta {
  const { competencia, empresaId, hoje, empresas, fechadas, fechadasDoMes } = contexto
  return {
    ...mes,
    contexto,
    competencia,
    empresaId,
    hoje,
    empresas,
    fechadas,
    // Com uma empresa só, "todas" é ela.
    fechada: folhaFechadaVigente(fechadasDoMes, competencia, empresaId || contexto.empresaDe({})),
    periodo: periodoDeApuracao(competencia, hoje),
    checkup: null,
    faltasEmAberto: faltasAntigas(mes.pessoas, hoje),
  }
}

/** O mês, ao vivo. A cada mudança refaz só a conta de quem mudou, e até lá mostra a de antes. */
export function usePrevia(competencia: Mes, empresaId: string) {
  // The clock moves on, but the effect depends on the day, so the month is recalculated when the
  // date turns and not at each tick.
  const hoje = diaNoFuso(useAgora(UM_MINUTO))
  const { ator } = useAuth()
  const ambiente = ator?.orgId ?? ''
  const soAlgumasEmpresas = !!ator?.permissoes?.empresasPermitidas?.length
  const baseLegal = useFonteDaBase()
  const naTela = `${competencia} ${empresaId}`
  // Both effects depend on this object: a new one on each render would abort and restart the
  // calculation every time.
  const lugar = useMemo(() => ({ ambiente, nome: `folha ${naTela}` }), [ambiente, naTela])
  // Antes das leituras do mês: o aparelho atende por ordem, e estas são poucas.
  const { linhas: primeirasDeAntes, procuradas } = usePrimeirasDeAntes(lugar)
  const { registros, ponto, erro: daLeitura } = useRegistrosDaFolha(competencia)
  const { montar, memoria, memoriaDoMes, noAparelho } = useContaGuardada(competencia, registros)
  const [pronto, setPronto] = useState<MesConferido | MesEmConta | null>(null)
  const [andamento, setAndamento] = useState<Andamento | null>(null)
  const [daConta, setDaConta] = useState<string | null>(null)
  const [refazendo, setRefazendo] = useState(true)
  const [paradaEm, setParadaEm] = useState<string | null>(null)
  // A stop belongs to the month and company where it was asked for: changing either forgets it,
  // and coming back calculates again.
  if (paradaEm && paradaEm !== naTela) setParadaEm(null)
  const parada = paradaEm === naTela

  // As contas de todos são muitas: lidas mais cedo, atrasariam as primeiras na tela.
  useEffect(() => {
    if (procuradas) void noAparelho.ler(lugar)
  }, [procuradas, noAparelho, lugar])

  // Stopping also goes through here: `parada` changes, the cleanup aborts the run, and the new
  // pass returns early with `refazendo` still true. Continuing runs it again from the top, quickly
  // where accounts are remembered.
  useEffect(() => {
    setRefazendo(true)
    setAndamento(null)
    if (!registros || !ponto || parada) return
    const controle = new AbortController()
    function mostrar(inteira: MesConferido) {
      if (controle.signal.aborted) return
      setPronto(inteira)
      setRefazendo(false)
      setDaConta(null)
    }
    async function calcular(contexto: ContextoDaFolha) {
      const deAntes = memoriaDoMes.lembrar(contexto)
      if (deAntes) return mostrar(deAntes)
      const comeco = performance.now()
      const mostrarAsPrimeiras = (mes: MesCalculado) =>
        setPronto(antes => {
          // A recalculation must not swap a whole month for its first few people, so the partial
          // result enters only when nothing complete is shown for this same month and company.
          const jaInteira = antes?.checkup && antes.competencia === competencia && antes.empresaId === empresaId
          return jaInteira ? antes : semCheckup(contexto, mes)
        })
      const deAntesNoAparelho = await noAparelho.aproveitar(lugar, contexto, memoria)
      const mes = await calcularMes(contexto, {
        memoria: deAntesNoAparelho.memoria,
        sinal: controle.signal,
        aoAvancar: espacado(andamento => performance.now() - comeco > CONTA_RAPIDA_MS && setAndamento(andamento)),
        aoTerAsPrimeiras: mostrarAsPrimeiras,
      })
      const checkup = deAntesNoAparelho.checkup ?? (await checkupDoMes(contexto, mes))
      // `mostrar` checks the signal by itself, but the two saves below do not: without this
      // return, an abandoned run would still be stored.
      if (controle.signal.aborted) return
      const inteira = { ...semCheckup(contexto, mes), checkup }
      mostrar(inteira)
      memoriaDoMes.guardar(inteira)
      noAparelho.guardar(lugar, { ...inteira, carregando: false, erro: null })
    }
    // Starting from a promise puts `montar` inside the chain, so that even an error it throws at
    // once reaches the `catch` instead of escaping the effect.
    Promise.resolve()
      .then(() =>
        comAlguemAEspera(() =>
          calcular(montar({ competencia, empresaId, hoje, soAlgumasEmpresas }, registros, ponto, baseLegal)),
        ),
      )
      .catch(erro => {
        // O cabeçalho de um fechamento pode chegar um instante antes das linhas: a conta sai quando elas chegarem.
        if (!controle.signal.aborted && classeDoErro(erro) !== 'unavailable')
          setDaConta(`Não consegui calcular a folha (${motivoDoErro(erro)}).`)
      })
    return () => controle.abort()
  }, [
    lugar,
    competencia,
    empresaId,
    hoje,
    soAlgumasEmpresas,
    registros,
    ponto,
    baseLegal,
    montar,
    memoria,
    memoriaDoMes,
    noAparelho,
    parada,
  ])

  const erro = daLeitura ?? daConta
  const previa = useMemo((): Previa | PreviaEmConta | null => {
    // Right after a switch, `pronto` still holds the previous month or company. Comparing both
    // gives null until the new result arrives, instead of old figures under the new heading.
    const daTela = pronto?.competencia === competencia && pronto.empresaId === empresaId
    return daTela ? { ...pronto, carregando: refazendo, erro } : null
  }, [pronto, competencia, empresaId, refazendo, erro])
  return {
    previa,
    /** Para ver enquanto não há `previa`: nada se fecha, imprime ou exporta com elas. */
    primeirasDeAntes,
    erro,
    parada,
    andamento: registros ? andamento : null,
    parar: () => setParadaEm(naTela),
    /** De onde parou: as contas já feitas ficam guardadas. */
    continuar: () => setParadaEm(null),
  }
}
