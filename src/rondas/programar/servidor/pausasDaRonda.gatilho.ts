import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, paraISO } from '@/data/calendario/fuso'
import type { ProgramaDaRonda, Ronda } from '../../tipos'

const estaParada = (ronda: Pick<Ronda, 'status'> | null): boolean => ronda?.status === 'Inativo'

const MAXIMO_DE_PROGRAMAS = 100

function programaDe({ diasSemana, horarios, duracaoMin, alertas, janelasBase }: ProgramaDaRonda): ProgramaDaRonda {
  const programa = { diasSemana, horarios, duracaoMin, alertas, janelasBase }
  return Object.fromEntries(Object.entries(programa).filter(([, valor]) => valor !== undefined))
}

const mudouDePrograma = (antes: Ronda | null, depois: Ronda | null): boolean =>
  !!antes && !!depois && !iguais(programaDe(antes), programaDe(depois))

function pausasDepois(ronda: Ronda, antes: Ronda | null): Ronda['pausas'] {
  const { pausas = [] } = ronda
  const aberta = pausas.find(({ ate }) => !ate)
  const agora = agoraEmISO()
  if (estaParada(ronda)) return aberta ? pausas : [...pausas, { de: agora, ate: null }]
  if (aberta) return pausas.map(pausa => (pausa === aberta ? { ...pausa, ate: agora } : pausa))
  // Parada antes de isto se guardar: o que se sabe é quando a mudaram pela última vez.
  return estaParada(antes) && !pausas.length ? [{ de: paraISO(antes!.atualizadoEm) || agora, ate: agora }] : pausas
}

/** Repetido, o mesmo instante já lá está. */
function programasDepois({ programasAnteriores = [] }: Ronda, antes: Ronda, em: Date): Ronda['programasAnteriores'] {
  const ate = paraISO(em)
  return programasAnteriores.some(anterior => anterior.ate === ate)
    ? programasAnteriores
    : [...programasAnteriores, { ...programaDe(antes), ate }]
        .sort((a, b) => (a.ate < b.ate ? -1 : 1))
        .slice(-MAXIMO_DE_PROGRAMAS)
}

/**
 * O que a ronda era, para as noites que passaram: a que volta não responde por aquelas em que esteve inativa, e a que muda de
 * horários continua a responder pelos que tinha.
 */
export default gatilho<Ronda>({
  colecao: 'rondas',
  quando: ({ antes, depois }) =>
    !!depois && (estaParada(antes) !== estaParada(depois) || mudouDePrograma(antes, depois)),
  executar: ({ ambiente, id, antes, depois, em }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/rondas/${id}` as const
      const ronda = await t.ler(caminho)
      if (!ronda) return
      t.atualizar(caminho, {
        ...(estaParada(antes) !== estaParada(depois) && { pausas: pausasDepois(ronda, antes) }),
        ...(antes && mudouDePrograma(antes, depois) && { programasAnteriores: programasDepois(ronda, antes, em) }),
      })
    }),
})
