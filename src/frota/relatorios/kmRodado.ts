import type { Periodo } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { diaNoFusoDaFrota } from '../regras/frota'
import { saltoDeKm } from '../regras/vistoria'
import type { Abastecimento, Vistoria } from '../tipos'

interface Leitura {
  em: string
  ms: number
  dia: string
  km: number
}

type ComKm = Pick<Vistoria, 'em' | 'km'>

const leiturasDe = (registros: readonly ComKm[]): Leitura[] =>
  registros
    .flatMap(({ em, km }) => {
      const ms = paraMs(em)
      return ms === null || km === null ? [] : [{ em, ms, km, dia: diaNoFusoDaFrota(em) }]
    })
    .sort((a, b) => a.ms - b.ms)

/** Sem vistoria depois que o diga, um algarismo a mais conhece-se pelo que um carro anda. */
const cabe = (leitura: Leitura, anterior: Leitura | undefined, seguinte: Leitura | undefined): boolean => {
  if (anterior && leitura.km < anterior.km) return false
  return seguinte ? leitura.km <= seguinte.km : !anterior || !saltoDeKm(leitura.km, anterior, leitura.em).salto
}

/** A vistoria tem a foto do painel; o km do abastecimento só vale se couber entre a de antes e a de depois. */
function leiturasDoPainel(vistorias: readonly ComKm[], abastecimentos: readonly ComKm[]): Leitura[] {
  const conferidas = leiturasDe(vistorias)
  const dosAbastecimentos = leiturasDe(abastecimentos)
  const juntas: Leitura[] = []
  let proximo = 0
  for (let i = 0; i <= conferidas.length; i++) {
    const ate = conferidas[i]
    for (; proximo < dosAbastecimentos.length; proximo++) {
      const leitura = dosAbastecimentos[proximo]!
      if (ate && leitura.ms > ate.ms) break
      if (cabe(leitura, juntas.at(-1), ate)) juntas.push(leitura)
    }
    if (ate) juntas.push(ate)
  }
  return juntas
}

/**
 * Os km de um carro no período, contados da última leitura antes dele; nulo se não houve leitura nenhuma nele. Com o
 * painel trocado, recomeça-se do km novo.
 */
export function kmRodadoNoPeriodo(
  { de, ate }: Periodo,
  vistorias: readonly Pick<Vistoria, 'em' | 'km' | 'status'>[],
  abastecimentos: readonly Pick<Abastecimento, 'em' | 'km'>[],
): number | null {
  const doDia = ({ em }: { em: string }) => diaNoFusoDaFrota(em) <= ate
  const leituras = leiturasDoPainel(
    vistorias.filter(vistoria => vistoria.status !== 'Reprovada' && doDia(vistoria)),
    abastecimentos.filter(doDia),
  )
  const noPeriodo = leituras.findIndex(({ dia }) => dia >= de)
  if (noPeriodo < 0) return null
  return leituras
    .slice(noPeriodo)
    .reduce((total, { km }, i) => total + Math.max(0, km - (leituras[noPeriodo + i - 1]?.km ?? km)), 0)
}
