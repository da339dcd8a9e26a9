/*
 * Measures how the cost of the 30-day schedule grows with company size, comparing 5,000 people
 * with 500. The same preparation runs for both sizes, and each result is a ratio checked against a
 * limit, so it depends little on the machine's speed.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Acervo } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Turno } from '../tipos'
import { comOsTurnos, criarQuadro, diasSeguidos, type RegistrosDoQuadro, SEM_TURNOS } from './quadro'
import { idDoTurno } from './turno'

const MUDANCAS_POR_VOLTA = 50
const TURNOS_DO_POSTO_TIPICO = 150

/**
 * Builds the board without any stored shift and turns each person placed in a cell into a
 * published shift, giving the largest realistic load.
 */
const comTudoPublicado = (registros: RegistrosDoQuadro): Turno[] =>
  criarQuadro(registros)(SEM_TURNOS)
    .flatMap(({ celulas }) => celulas)
    .flatMap(({ postoId, data, pessoas }) =>
      pessoas.map(({ funcionarioId }) => ({
        id: idDoTurno(postoId, data, funcionarioId),
        postoId,
        data,
        funcionarioId,
        estado: 'publicado' as const,
      })),
    )

function preparar(acervo: Acervo) {
  const registros: RegistrosDoQuadro = {
    postos: acervo('postos'),
    escalas: acervo('escalas'),
    funcionarios: acervo('funcionarios'),
    ocorrencias: acervo('ocorrencias'),
    ferias: acervo('ferias'),
    config: null,
    dias: diasSeguidos(DIA_DAS_MEDIDAS, 30),
  }
  const turnos = comTudoPublicado(registros)
  const montar = () => {
    const quadro = criarQuadro(registros)
    const lidos = comOsTurnos(SEM_TURNOS, turnos)
    return { quadro, lidos, linhas: quadro(lidos) }
  }
  // Built once outside the timing, so mudarUmTurno measures just the change on top of an existing
  // board.
  const { quadro, lidos } = montar()
  // As equipes não crescem por igual: compara-se um posto do mesmo tamanho nas duas empresas.
  const longe = ({ length }: readonly Turno[]) => Math.abs(length - TURNOS_DO_POSTO_TIPICO)
  // Sorts the posts by distance from 150 shifts and takes the first shift of the nearest one; 140
  // would win over 170.
  const turno = [...agruparPor(turnos, ({ postoId }) => postoId).values()].sort((a, b) => longe(a) - longe(b))[0]![0]!
  const mudarUmTurno = () => {
    // Each round starts from the same lidos, so changes do not pile up.
    for (let i = 0; i < MUDANCAS_POR_VOLTA; i++) quadro(comOsTurnos(lidos, [{ ...turno, estado: 'recusado' }]))
  }
  return { montar, mudarUmTurno }
}

/**
 * Three results stay referenced in the array during the second collection, so the heap difference
 * is what they retain, averaged per build.
 */
function memoriaRetida(montar: () => object): number {
  setFlagsFromString('--expose-gc')
  // The flag affects contexts created after it is set, hence the new context to reach gc.
  const coletar: () => void = runInNewContext('gc')
  coletar()
  const antes = process.memoryUsage().heapUsed
  const retidos = [montar(), montar(), montar()]
  coletar()
  return (process.memoryUsage().heapUsed - antes) / retidos.length
}

export const medir: Medir = async () => {
  const grande = preparar(await empresaGrande(5_000))
  const pequena = preparar(await empresaGrande(500))
  // Ten times the people may cost up to 12 times in time and memory, roughly linear. Changing one
  // shift may cost at most 1.5 times, so it must hardly depend on company size.
  return [
    {
      nome: 'a agenda de 30 dias: 5.000 pessoas ÷ 500',
      valor: await comparar(7, grande.montar, pequena.montar),
      limite: 12,
    },
    {
      nome: 'a memória da agenda de 30 dias: 5.000 pessoas ÷ 500',
      valor: memoriaRetida(grande.montar) / memoriaRetida(pequena.montar),
      limite: 12,
    },
    {
      nome: 'refazer a agenda por um turno mudado: 5.000 pessoas ÷ 500',
      valor: await comparar(15, grande.mudarUmTurno, pequena.mudarUmTurno),
      limite: 1.5,
    },
  ]
}
