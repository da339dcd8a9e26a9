import { agruparPor } from '@/data/empresa/agruparPor'
import type { DinheiroDaVaga, Escalado, Evento, MaterialDoEvento, Vaga, ValoresDoEvento } from '../tipos'

/** Um valor só conta quando é um número; o que falta ou não se lê é zero. */
export const valor = (v: unknown): number => (typeof v === 'number' && Number.isFinite(v) ? v : 0)

type ValoresSemId = Omit<ValoresDoEvento, 'id' | 'localId' | 'data'>
type EventoSemId = Omit<Evento, 'id'>

const mesmaLinha = (a: Pick<Vaga, 'funcao' | 'rotulo'>, b: Pick<Vaga, 'funcao' | 'rotulo'>): boolean =>
  a.funcao === b.funcao && (a.rotulo ?? '') === (b.rotulo ?? '')
const chaveDaLinha = ({ funcao, rotulo }: { funcao?: string; rotulo?: string }): string =>
  `${(funcao ?? '').trim()}|${(rotulo ?? '').trim()}`

function vagaSemDinheiro({ diariaCentavos, cobradoCentavos, refeicaoCentavos, comissaoCentavos, ...vaga }: Vaga): Vaga {
  return vaga
}

const materialSemCusto = ({ custoUnitCentavos, ...material }: MaterialDoEvento): MaterialDoEvento => material

/** A escala sem o que cada um ganha, para o registro que todos leem. */
const semDiariasDosEscalados = (escalados: readonly Escalado[] | null | undefined): Escalado[] =>
  (escalados ?? []).map(({ diariaCentavos, ...escalado }) => escalado)

const valoresDasVagas = (vagas: readonly Vaga[]): ValoresDoEvento['vagas'] =>
  vagas.map((vaga, i) => ({
    i,
    funcao: vaga.funcao ?? '',
    ...(vaga.rotulo && { rotulo: vaga.rotulo }),
    diariaCentavos: valor(vaga.diariaCentavos),
    cobradoCentavos: valor(vaga.cobradoCentavos),
    ...(valor(vaga.refeicaoCentavos) !== 0 && { refeicaoCentavos: valor(vaga.refeicaoCentavos) }),
    ...(valor(vaga.comissaoCentavos) !== 0 && { comissaoCentavos: valor(vaga.comissaoCentavos) }),
  }))

/**
 * O evento que todos leem e, à parte, o dinheiro dele. Sem `guardarValores`, quem chama grava só o evento e deixa os
 * valores guardados como estão.
 */
export function separarValoresDoEvento<E extends EventoSemId>(
  evento: E,
  guardarValores = true,
): { evento: E; valores: ValoresSemId | null } {
  const { assinaturaResumo, materiais, ...resto } = evento
  return {
    evento: {
      ...resto,
      vagas: (evento.vagas ?? []).map(vagaSemDinheiro),
      escalados: semDiariasDosEscalados(evento.escalados),
      ...(materiais && { materiais: materiais.map(materialSemCusto) }),
    } as E,
    valores: guardarValores
      ? {
          vagas: valoresDasVagas(evento.vagas ?? []),
          escalados: (evento.escalados ?? []).map(({ prestadorId, diariaCentavos }) => ({
            prestadorId,
            diariaCentavos: valor(diariaCentavos),
          })),
          materiais: (materiais ?? []).map(({ custoUnitCentavos }, i) => ({
            i,
            custoUnitCentavos: valor(custoUnitCentavos),
          })),
          ...(assinaturaResumo && { assinaturaResumo }),
        }
      : null,
  }
}

const dinheiroDe = (vaga: Partial<DinheiroDaVaga>): DinheiroDaVaga => ({
  diariaCentavos: valor(vaga.diariaCentavos),
  cobradoCentavos: valor(vaga.cobradoCentavos),
  refeicaoCentavos: valor(vaga.refeicaoCentavos),
  comissaoCentavos: valor(vaga.comissaoCentavos),
})

/** Cada linha acha o seu dinheiro mesmo depois de reordenadas: pela posição, se ainda é a mesma, ou pela função e o rótulo. */
function comValoresNasVagas(vagas: readonly Vaga[], guardadas: ValoresDoEvento['vagas']): Vaga[] {
  const naPosicao = new Map(guardadas.map(v => [v.i, v]))
  const filas = agruparPor(guardadas, chaveDaLinha)
  return vagas.map((vaga, i) => {
    const daPosicao = naPosicao.get(i)
    const achada =
      daPosicao && (!daPosicao.funcao || mesmaLinha(daPosicao, vaga))
        ? daPosicao
        : filas.get(chaveDaLinha(vaga))?.shift()
    return { ...vaga, ...dinheiroDe(achada ?? vaga) }
  })
}

/** O evento com o dinheiro de volta; sem valores, o que o próprio registro ainda trouxer, ou zero. */
export function juntarValoresDoEvento<E extends EventoSemId>(
  evento: E,
  valores: Partial<ValoresSemId> | null | undefined,
): E {
  const diarias = new Map((valores?.escalados ?? []).map(e => [e.prestadorId, e.diariaCentavos]))
  const custos = new Map((valores?.materiais ?? []).map(m => [m.i, m.custoUnitCentavos]))
  const assinaturaResumo = valores?.assinaturaResumo ?? evento.assinaturaResumo
  return {
    ...evento,
    vagas: comValoresNasVagas(evento.vagas ?? [], valores?.vagas ?? []),
    escalados: (evento.escalados ?? []).map(e => ({
      ...e,
      diariaCentavos: valor(diarias.get(e.prestadorId) ?? e.diariaCentavos),
    })),
    ...(evento.materiais && {
      materiais: evento.materiais.map((m, i) => ({
        ...m,
        custoUnitCentavos: valor(custos.get(i) ?? m.custoUnitCentavos),
      })),
    }),
    ...(assinaturaResumo && { assinaturaResumo }),
  }
}
