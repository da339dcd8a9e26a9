/*
 * Gathers what an audit of punches needs for a period: the registration maps, the exceptions per
 * person and the full punch records. A light copy of the punches arrives first; it feeds the
 * exceptions and is counted to decide whether the full records may be read at once. When there are
 * too many, the hook returns a function that releases the reading for that period. Failures from
 * all these readings end up in one field, and the full records stay null while there is one.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje, limitesDoPeriodo } from '@/data/calendario/fuso'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { BatidasPorPessoa } from '@/escalas/batidas/batidasReunidas'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { algumaSemHorario, contratosPorCliente } from '@/escalas/jornada/horarioDoPosto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type ExcecaoDeJornada, excecoesJornada, pessoaDasExcecoes, porUrgencia } from '../../frequencia/excecoes'
import { useRegistrosDoPonto } from '../../frequencia/useRegistrosDoPonto'
import { useQuadroDoPonto } from '../useQuadroDoPonto'
import { cadastrosDe, type FiltrosDaAuditoria } from './marcacoes'

/** Acima disto, as batidas inteiras de todo mundo só se leem a pedido. */
const LEITURA_PESADA = 30_000

function contarNoPeriodo(pontos: BatidasPorPessoa, periodo: Periodo): number {
  const { de, ate } = limitesDoPeriodo(periodo)
  let total = 0
  // Both ends are included. Punches the light copy holds outside the period do not count towards
  // the limit.
  for (const dela of pontos.values()) for (const { data } of dela) if (data >= de && data <= ate) total++
  return total
}

/** As exceções saem da cópia leve, que também diz quantas são as batidas antes de as pedir inteiras. */
export function useAuditoria(periodo: Periodo, filtros: FiltrosDaAuditoria) {
  const { de, ate } = periodo
  const { empresa, pessoa, posto } = filtros
  const fichas = useFichasDaEquipe()
  const { quadro, falha } = useQuadroDoPonto(fichas)
  const cadastros = useMemo(() => quadro && cadastrosDe(quadro, { de, ate }), [quadro, de, ate])
  const { registros, erro } = useRegistrosDoPonto(periodo, pessoa || undefined)
  const pontos = registros?.pontos

  // Holds the dates of the period that was released, not a yes or no: choosing another period
  // makes the comparison below fail, so permission lapses without any reset.
  const [liberado, setLiberado] = useState('')
  const total = useMemo(() => (pontos ? contarNoPeriodo(pontos, { de, ate }) : 0), [pontos, de, ate])
  // A single day or a chosen post is read at once whatever its size. Otherwise 30,000 punches
  // still load by themselves and 30,001 wait for the request.
  const pesada = !posto && de !== ate && total > LEITURA_PESADA && liberado !== de + ate
  // One day of margin before and two after: for 2026-03-10 alone, the reading spans 2026-03-09 to
  // 2026-03-12, so night shifts keep the punches that fall on neighbouring days.
  const limites = limitesDoPeriodo({ de: somarDias(de, -1), ate: somarDias(ate, 2) })
  // Hooks cannot be called conditionally, so semColecao takes the place of the collection when
  // nothing should be read. At most one equality goes into the query: with both a person and a
  // post chosen, only the person narrows it.
  const inteiras = useColecaoConferida(
    pontos && !pesada ? 'pontos' : semColecao,
    ...(pessoa ? [onde('funcionarioId', '==', pessoa)] : posto ? [onde('postoId', '==', posto)] : []),
    onde('data', '>=', limites.de),
    onde('data', '<=', limites.ate),
  )

  // As horas que nem a lotação nem o posto dizem são as do contrato: sem elas, um dia normal teria horas extras.
  const contratos = useCollection(quadro && algumaSemHorario(quadro.escalas) ? 'contratos' : semColecao)
  const doCliente = useMemo(() => contratosPorCliente(contratos.data), [contratos.data])
  // Kept in state so that the same memory lasts across renders; creating it in the body would
  // start from nothing each time.
  const [memoria] = useState(() => criarMemoriaPorPessoa<ExcecaoDeJornada[]>())
  const excecoes = useMemo(() => {
    // An empty list also means "not ready yet", so it does not prove on its own that there are no
    // exceptions.
    if (!quadro || !cadastros || !pontos || contratos.carregando) return []
    const dia = hoje()
    return quadro.apuraveis
      .flatMap(ficha => {
        const lotacao = cadastros.lotacoes.get(ficha.id)
        // The company is the one the person belonged to on the last day of the period; the post is
        // compared with the resolved allocation, so someone without one drops out once a post is
        // chosen.
        if (!passaNaEmpresa(empresaNoDia(ficha, ate), empresa) || (posto && lotacao?.postoId !== posto)) return []
        // What a person's result depends on, with their own punches in place of the whole map.
        // Anything new that the calculation reads must be added here too, or an old result could
        // be reused.
        const deQue = [ficha, lotacao, cadastros.postos, doCliente, pontos.get(ficha.id), de, ate, dia]
        return memoria(ficha.id, deQue, () => {
          const doPosto = cadastros.postos.get(lotacao?.postoId ?? '')
          const pessoas = [pessoaDasExcecoes(ficha, lotacao, doPosto, doCliente.get(doPosto?.clienteId ?? ''))]
          return excecoesJornada({ pontos, pessoas, de, ate, hoje: dia })
        })
      })
      .sort(porUrgencia)
  }, [quadro, cadastros, pontos, contratos.carregando, doCliente, de, ate, empresa, posto, memoria])

  const falhou =
    falha ??
    (erro && mensagemDeErro(erro, 'ler as batidas')) ??
    estadoDasLeituras(inteiras, seTiverAcesso(contratos)).erro
  return {
    quadro,
    semDocumentos: fichas.ehOQuadro,
    cadastros,
    excecoes,
    /** Nulas enquanto o servidor não as confirma todas: um AFD curto é pior que nenhum. */
    lidas: pontos && !pesada && !inteiras.carregando && !falhou ? inteiras.data : null,
    pesada: pesada ? { total, ler: () => setLiberado(de + ate) } : null,
    falha: falhou,
  }
}
