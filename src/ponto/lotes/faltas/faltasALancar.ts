import type { Dia } from '@/data/calendario/dias'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { ajustesPorDia, periodosDeFeriasDe } from '../../frequencia/frequenciaDaPessoa'

export interface DiasDaPessoa {
  id: string
  nome: string
  dias: Dia[]
}

type Registros = Pick<RegistrosDoPonto, 'ocorrencias' | 'ajustes' | 'ferias'>

function abonadosDe(id: string, { ocorrencias, ajustes, ferias }: Registros): (dia: Dia) => boolean {
  const ausencias = ausenciasPorDia(ocorrencias.get(id) ?? [])
  const lancados = ajustesPorDia(ajustes.get(id) ?? [])
  const deFerias = periodosDeFeriasDe(ferias.get(id) ?? [])
  return dia => {
    const lancado = lancados.get(dia)
    if (lancado === 'abono' || lancado === 'atestado') return true
    // A falta não conta nas férias, mas ficaria à espera: se elas mudassem de dias, descontava-se.
    if (deFerias.some(({ inicio, fim }) => inicio <= dia && dia <= fim)) return true
    return !!ausencias.get(dia)?.every(({ status }) => status !== 'Falta')
  }
}

/** Num lote, ninguém vê de quem já se aceitou um atestado, e a falta lançada à mão valeria mais do que ele. */
export function faltasALancar(
  pessoas: readonly { id: string; nome: string }[],
  dias: readonly Dia[],
  registros: Registros,
): Record<'aLancar' | 'abonadas', DiasDaPessoa[]> {
  const separadas = pessoas.map(({ id, nome }) => {
    const abonado = abonadosDe(id, registros)
    const com = (quais: Dia[]): DiasDaPessoa[] => (quais.length ? [{ id, nome, dias: quais }] : [])
    return { aLancar: com(dias.filter(dia => !abonado(dia))), abonadas: com(dias.filter(abonado)) }
  })
  return {
    aLancar: separadas.flatMap(({ aLancar }) => aLancar),
    abonadas: separadas.flatMap(({ abonadas }) => abonadas),
  }
}
