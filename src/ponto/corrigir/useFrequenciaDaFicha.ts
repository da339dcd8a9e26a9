/*
 * Gathers what one person's record needs and derives two results from it: the attendance of the
 * month in view and the hour bank since the first counted month. The two have separate punch
 * reads, so the month can show while the longer history is still arriving. Each result is `null`
 * until all its own sources have loaded, since a calculation on partial data would give wrong
 * figures. The clock is an input too, so both are recalculated as it advances.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { daPessoa } from '@/escalas/batidas/registrosDoPonto'
import { algumaSemHorario } from '@/escalas/jornada/horarioDoPosto'
import { type SituacaoDoBanco, situacaoDoBanco } from '../frequencia/bancoDeHoras'
import { frequenciaDaPessoa } from '../frequencia/frequenciaDaPessoa'
import { primeiroMesDosSaldos, saldosDaPessoa } from '../frequencia/saldosMensais'
import { useDiarias, useFolhasPagas, useRegistrosDoPonto } from '../frequencia/useRegistrosDoPonto'

const UM_MINUTO = 60_000

export type BancoDaPessoa = SituacaoDoBanco & { totalMin: number }

/** O mês à vista chega primeiro; o banco, que lê tudo desde a admissão, depois. */
export function useFrequenciaDaFicha(pessoa: Funcionario, ficha: FichaAberta, mes: Mes) {
  const { lotacoes, postos, parametros } = ficha
  const agora = useAgora(UM_MINUTO)
  const hoje = diaNoFuso(agora)
  const atual = hoje.slice(0, 7)
  // The admission month is only a proposal here; the bank and its reads start from the month this
  // returns.
  const primeiro = primeiroMesDosSaldos(pessoa.admissao?.slice(0, 7), atual)
  const de = `${mes}-01`
  const ate = ultimoDiaDoMes(mes)
  const doMes = useRegistrosDoPonto({ de, ate }, pessoa.id)
  // Does not depend on `mes`, so moving between months leaves the range of the bank as it is.
  const desdeAAdmissao = useRegistrosDoPonto({ de: `${primeiro}-01`, ate: ultimoDiaDoMes(atual) }, pessoa.id)
  // One read serves both results, so it reaches back to the earlier of the two starts. With the
  // bank starting in 2026-03 and 2026-01 in view, it begins on 2026-01-01.
  const desdeOPrimeiro = { de: mes < primeiro ? de : `${primeiro}-01`, ate: ultimoDiaDoMes(atual) }
  const { diarias, ...dasDiarias } = useDiarias(desdeOPrimeiro, pessoa.id)
  const { folhas, ...dasFolhas } = useFolhasPagas(desdeOPrimeiro, pessoa.id)
  const turnos = useCollection(
    'turnos',
    onde('funcionarioId', '==', pessoa.id),
    onde('data', '>=', de),
    onde('data', '<=', ate),
  )
  // Sem o horário do contrato, o saldo de quem não tem outro sairia pela jornada padrão.
  const contratos = useCollection(algumaSemHorario(lotacoes) ? 'contratos' : semColecao)

  // Kept stable between renders, because both calculations depend on it and would otherwise run
  // again each time.
  const comum = useMemo(
    () => ({
      escalas: lotacoes,
      postos,
      contratos: contratos.data,
      calendarios: calendariosDosPostos(postos, parametros),
      tolerancias: {
        toleranciaAtrasoMin: parametros.toleranciaAtrasoMin,
        minutosParaFalta: parametros.minutosParaFalta,
      },
    }),
    [lotacoes, postos, contratos.data, parametros],
  )
  const frequencia = useMemo(() => {
    if (!doMes.registros || turnos.carregando || contratos.carregando || dasDiarias.carregando) return null
    // A shift without a state, or not yet published, does not count in the attendance.
    const publicados = turnos.data.filter(({ estado }) => estado && estado !== 'nao-publicado')
    return frequenciaDaPessoa(
      { ...comum, ...doMes.registros, mes, diarias, turnos: publicados },
      pessoa,
      new Date(agora),
    )
  }, [
    comum,
    doMes.registros,
    turnos.carregando,
    turnos.data,
    contratos.carregando,
    dasDiarias.carregando,
    diarias,
    mes,
    pessoa,
    agora,
  ])

  const banco = useMemo((): BancoDaPessoa | null => {
    const { registros } = desdeAAdmissao
    // The payrolls are awaited only here, and the shifts only for the month: neither result is
    // held back by a source it does not use.
    if (!registros || contratos.carregando || dasDiarias.carregando || dasFolhas.carregando) return null
    const contexto = { ...comum, ...registros, diarias, folhas }
    const saldos = saldosDaPessoa(contexto, pessoa, primeiro, new Date(agora))
    // A plain sum of the monthly balances in minutes: -480 in one month and +30 in the next give
    // -450.
    return { ...situacaoDoBanco({ saldos, hoje }), totalMin: saldos.reduce((soma, { saldoMin }) => soma + saldoMin, 0) }
  }, [
    comum,
    desdeAAdmissao,
    contratos.carregando,
    dasDiarias.carregando,
    diarias,
    dasFolhas.carregando,
    folhas,
    primeiro,
    hoje,
    pessoa,
    agora,
  ])

  // While the month loads, the lists are empty rather than `null`, so an empty list alone does not
  // mean a month without punches; `frequencia` being `null` tells the difference. Of several
  // errors, only the first in this order is shown.
  return {
    hoje,
    frequencia,
    banco,
    batidas: daPessoa(doMes.registros?.pontos ?? [], pessoa.id),
    ajustes: daPessoa(doMes.registros?.ajustes ?? [], pessoa.id),
    erro: doMes.erro ?? turnos.erro ?? contratos.erro ?? desdeAAdmissao.erro ?? dasDiarias.erro ?? dasFolhas.erro,
  }
}
