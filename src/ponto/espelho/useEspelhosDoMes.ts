/*
 * Computes the timesheet lines of one month and recomputes them as the underlying data changes.
 * useMontador gathers staff, contracts, daily-work entries and settings, and yields a builder only
 * once they are loaded. useEspelhosDoMes runs that builder over the people in slices and stores
 * the finished set together with its month. The set carries comTurnos, with which
 * lerEspelhoDaPessoa rebuilds one person's line from shifts read at that moment.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { type Andamento, emFatias } from '@/data/trabalho/emFatias'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { Turno } from '@/escalas/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useQuadroDoPonto } from '../conferir/useQuadroDoPonto'
import { useDiarias, useRegistrosDoPonto } from '../frequencia/useRegistrosDoPonto'
import { type LinhaDoEspelho, montadorDoEspelho, temEspelhoNoMes } from './linhasDoEspelho'

const CINCO_MINUTOS = 300_000

/**
 * Both ends are inclusive, and ISO dates compare in calendar order: 2025-02 gives 2025-02-01 to
 * 2025-02-28.
 */
export const turnosDoMes = (funcionarioId: string, mes: Mes) => [
  onde('funcionarioId', '==', funcionarioId),
  onde('data', '>=', `${mes}-01`),
  onde('data', '<=', ultimoDiaDoMes(mes)),
]

export interface EspelhosDoMes {
  mes: Mes
  linhas: LinhaDoEspelho[]
  registros: RegistrosDoPonto
  /** A linha de uma pessoa refeita com os turnos dela na agenda: é esta que se imprime e se envia. */
  comTurnos: (pessoa: Funcionario, turnos: readonly Turno[]) => LinhaDoEspelho
}

export const lerEspelhoDaPessoa = async (ficha: Funcionario, { mes, comTurnos }: EspelhosDoMes) =>
  comTurnos(ficha, await lerUmaVez('turnos', ...turnosDoMes(ficha.id, mes))).pessoaDoEspelho

function useMontador(mes: Mes) {
  // Whenever this value changes, the memo below yields a new builder and the month is run again.
  const agora = useAgora(CINCO_MINUTOS)
  const { quadro, falha } = useQuadroDoPonto(useFichasDaEquipe())
  const contratos = useCollection('contratos')
  const { diarias, ...dasDiarias } = useDiarias({ de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
  const { config, carregadoDoBanco, erro } = useParametrosDP()
  const esperando = !carregadoDoBanco || contratos.carregando || dasDiarias.carregando
  // Null means not ready: the staff, settings, contracts or daily entries are still pending, and
  // nothing may be computed yet.
  const montador = useMemo(() => {
    if (!quadro || esperando) return null
    const { toleranciaAtrasoMin, minutosParaFalta } = config
    return montadorDoEspelho({
      ...quadro,
      mes,
      agora: new Date(agora),
      contratos: contratos.data,
      diarias,
      calendarios: calendariosDosPostos(quadro.postos, config),
      tolerancias: { toleranciaAtrasoMin, minutosParaFalta },
    })
  }, [quadro, esperando, config, contratos.data, diarias, mes, agora])
  // Sem os feriados da empresa ou o horário do contrato, a conta inventaria faltas e débitos.
  const naoLeu = contratos.erro ?? dasDiarias.erro
  return {
    quadro,
    montador,
    falha: falha ?? erro ?? (naoLeu && mensagemDeErro(naoLeu, 'ler os contratos e as diárias')),
  }
}

/** Apura em fatias, e depois só quem mudou. `espelhos` é nulo até o mês pedido ficar pronto. */
export function useEspelhosDoMes(mes: Mes) {
  const { quadro, montador, falha } = useMontador(mes)
  const { registros, erro: erroAoLer } = useRegistrosDoPonto({ de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
  const { pertenceEmpresa } = useEmpresa()
  // Held in state so that successive runs share one memory; a fresh one per render would remember
  // nothing and would also restart the effect that depends on it.
  const [memoria] = useState(() => criarMemoriaPorPessoa<LinhaDoEspelho>())
  const [prontos, setProntos] = useState<EspelhosDoMes | null>(null)
  const [andamento, setAndamento] = useState<Andamento | null>(null)
  const [erroDaConta, setErroDaConta] = useState<Error | null>(null)

  // As mesmas fichas a cada batida que chega, ou a memória não as reconheceria.
  const doMes = useMemo(() => quadro?.apuraveis.map(pessoa => noContratoDoMes(pessoa, mes)), [quadro, mes])

  useEffect(() => {
    if (!doMes || !montador || !registros) return
    const controle = new AbortController()
    const agora = new Date(agoraEmMs())
    const pessoas = doMes.filter(pessoa => pertenceEmpresa(pessoa.empresaId) && temEspelhoNoMes(pessoa, mes, agora))
    // Closes over this run's builder and records, so a rebuilt line rests on the same data as the
    // list. Shifts with no estado, or marked 'nao-publicado', are dropped first.
    const comTurnos: EspelhosDoMes['comTurnos'] = (pessoa, turnos) =>
      montador.linhaDe(
        pessoa,
        registros,
        turnos.filter(({ estado }) => estado && estado !== 'nao-publicado'),
      )
    emFatias(pessoas, pessoa => montador.linhaLembrada(pessoa, registros, memoria), {
      sinal: controle.signal,
      aoAvancar: setAndamento,
    }).then(
      linhas => {
        // The cleanup aborts a run when its inputs change; a late result must not overwrite the
        // newer run's.
        if (controle.signal.aborted) return
        setProntos({ mes, linhas, registros, comTurnos })
        setErroDaConta(null)
      },
      erro => controle.signal.aborted || setErroDaConta(erro),
    )
    return () => controle.abort()
  }, [doMes, montador, registros, mes, pertenceEmpresa, memoria])

  const naoApurou = erroAoLer ?? erroDaConta
  // prontos may still hold the previous month, so it is handed out only when its own mes matches:
  // after a switch from 2025-03 to 2025-04, espelhos is null until April is done. During a recount
  // of the same month, the older set stays available.
  return {
    quadro,
    andamento,
    espelhos: registros && prontos?.mes === mes ? prontos : null,
    falha: falha ?? (naoApurou && mensagemDeErro(naoApurou, 'apurar o mês')),
  }
}
