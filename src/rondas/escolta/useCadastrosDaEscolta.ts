/*
 * Gathers from several live readings what is needed to choose people, equipment and vehicles for
 * one departure. The departure time gives the day, and the day decides which absences apply and
 * how each person is judged. People, equipment and busy resources are indexed once and recomputed
 * only when their sources change. The combined reading state covers all the sources, so a screen
 * can wait for them or report a failure as one.
 */
import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useAusenciasDoPeriodo } from '@/escalas/agenda/useAusencias'
import { ausenciasParaEscalar } from '@/escalas/conferir/ausencias'
import { useFrota } from '@/frota/useFrota'
import { normalizarBem } from './bemDaEscolta'
import { cuidadoComAAusencia, loginsPorFicha, pessoaDaEscolta, veiculoDaEscolta } from './cadastros'
import { normalizarEscolta } from './normalizar'
import { ocupadosNoDia } from './ocupadosNoDia'
import { diaDaMissao, SEM_DIA } from './pendencias'
import { AINDA_SEGURAM } from './useEscoltas'

/** O que `AguardarLeitura` diz que não se conseguiu ler. */
export const OS_CADASTROS = 'os cadastros da escolta'

/** O que as regras da escolta perguntam aos cadastros, para uma saída. */
export function useCadastrosDaEscolta(idAtual: string, saidaPrevista: string) {
  const quadro = useQuadroDaEquipe()
  const usuarios = useCollection('usuarios')
  const ativos = useCollection('ativos')
  const leituraDaFrota = useFrota()
  const { frota } = leituraDaFrota
  const escoltas = useCollection('escoltas', AINDA_SEGURAM)
  const dia = diaDaMissao({ saidaPrevista })
  // The absence query needs a real day, so a mission with no date asks about today. The people
  // below still receive SEM_DIA, so they are not judged as if the departure were today.
  const doDia = dia === SEM_DIA ? hoje() : dia
  const { ferias, ocorrencias, ...dasAusencias } = useAusenciasDoPeriodo({ de: doDia, ate: doDia })

  const pessoas = useMemo(() => {
    const logins = loginsPorFicha(usuarios.data)
    const ausencias = ausenciasParaEscalar(ferias, ocorrencias)
    return new Map(
      quadro.data.map(ficha => {
        // Logins live in the users collection and are joined by the id of the staff record;
        // someone with no login gets undefined here and still enters the map.
        const pessoa = pessoaDaEscolta({ ...ficha, nome: ficha.nome ?? '' }, logins.get(ficha.id), dia)
        return [ficha.id, { ...pessoa, cuidado: cuidadoComAAusencia(ausencias, ficha.id, dia) }]
      }),
    )
  }, [quadro.data, usuarios.data, dia, ferias, ocorrencias])
  const bens = useMemo(() => mapaPorId(ativos.data.map(bem => normalizarBem(bem, bem.id))), [ativos.data])
  // The current mission's id goes along with the others, so that its own crew and equipment can be
  // told apart from those held by another escort.
  const ocupados = useMemo(
    () =>
      ocupadosNoDia(
        escoltas.data.map(escolta => normalizarEscolta(escolta, escolta.id)),
        idAtual,
        saidaPrevista,
      ),
    [escoltas.data, idAtual, saidaPrevista],
  )
  return {
    pessoas,
    bens,
    ocupados,
    dia,
    frota: frota.veiculos,
    /** `equipe` são as fichas de quem vai: o carro que um deles já retirou está onde devia. */
    veiculosPara: (equipe: readonly { funcionarioId: string }[]) => {
      // Goes from staff record to login, because the vehicle rule compares logins. Anyone not
      // found in pessoas adds an empty string to the set.
      const guarnicao = new Set(equipe.map(({ funcionarioId }) => pessoas.get(funcionarioId)?.uid ?? ''))
      return new Map(frota.veiculos.map(veiculo => [veiculo.id, veiculoDaEscolta(veiculo, guarnicao)]))
    },
    leitura: estadoDasLeituras(quadro, usuarios, ativos, escoltas, leituraDaFrota, dasAusencias),
  }
}

/**
 * Derived from the hook, so whoever receives these records follows any change in what it returns.
 */
export type CadastrosDaEscolta = ReturnType<typeof useCadastrosDaEscolta>
