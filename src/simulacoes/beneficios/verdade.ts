import { type Dia, type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { deFerias, feriadoTrabalhado, naData, noContrato, POSTOS, type Turno, type Vida } from '../salarios/mundo'
import type { Combinado, Conducao } from './mundo'

/* O que cada pessoa ganhou de vales até ao fim de um mês: contam-se os dias em que veio, com o que já se sabia num dia. */

/** A folga trabalhada sem outra no lugar, ou de que ainda não se sabe que a teve. */
const naFolga = ({ trocas, dobras }: Conducao, { dia, cobre, postoId }: Turno, sabidoAte: Dia): boolean =>
  !!cobre ||
  POSTOS.some(posto => posto.id === postoId && feriadoTrabalhado(posto, dia)) ||
  dobras.has(dia) ||
  trocas.some(({ trabalha, sabe }) => trabalha === dia && sabe > sabidoAte)

const jaSeSabe = ({ dia, chega = dia }: Turno, sabidoAte: Dia): boolean => chega < sabidoAte

export function ganhoAte(
  { passagem, refeicao, trem, pessoas }: Combinado,
  { id, turnos }: Vida,
  mes: Mes,
  sabidoAte: Dia,
) {
  const pessoa = pessoas.get(id)!
  const soma = { VT: 0, VR: 0 }
  for (const turno of turnos) {
    const { dia } = turno
    if (dia.slice(0, 7) > mes || !jaSeSabe(turno, sabidoAte)) continue
    if (naData(pessoa.querVale, dia, sabidoAte))
      soma.VT +=
        naData(passagem, dia, sabidoAte) * naData(pessoa.viagens, dia, sabidoAte) +
        (pessoa.trem ? 2 * naData(trem, dia, sabidoAte) : 0)
    // Na folga trabalhada há condução, e não refeição.
    if (!naFolga(pessoa, turno, sabidoAte)) soma.VR += naData(refeicao, dia, sabidoAte)
  }
  return soma
}

const DIAS_DA_EMPRESA = 15

/** Os dias que a folha não paga: de um atestado ou afastamento, os que passam dos da empresa. */
function noInss({ pessoas }: Combinado, { id, ausencias }: Vida, dia: Dia, sabidoAte: Dia): boolean {
  const { afastamento } = pessoas.get(id)!
  const papeis = ausencias.flatMap(({ de, ate, atestado }) => (atestado ? { de, ate, sabe: atestado.sabe } : []))
  return [...papeis, ...(afastamento ? [afastamento] : [])].some(
    ({ de, ate, sabe }) => sabe <= sabidoAte && somarDias(de, DIAS_DA_EMPRESA) <= dia && dia <= ate,
  )
}

const TETO_DO_TRANSPORTE = 0.06

/** Da refeição, a parte que o perfil diz, em percentagem. */
export const PARTE_DA_REFEICAO = 10

/**
 * O que a folha de um mês desconta, com o que se sabia ao fechá-la: o que se souber depois é a empresa que o paga por inteiro. Do
 * transporte, só o que a pessoa gastou em dias de escala, sem passar da parte do salário que a lei deixa.
 */
export function descontosDoMes(combinado: Combinado, vida: Vida, mes: Mes, sabidoAte: Dia) {
  const pessoa = combinado.pessoas.get(vida.id)!
  const { ate: ultimo = '', sabeDaVolta = '' } = pessoa.afastamento ?? {}
  const semEscala = (dia: Dia) => dia > ultimo && sabeDaVolta > sabidoAte
  const turnos = vida.turnos.filter(
    turno => turno.dia.startsWith(mes) && !naFolga(pessoa, turno, sabidoAte) && !semEscala(turno.dia),
  )
  const gasto = ganhoAte(combinado, { ...vida, turnos }, mes, sabidoAte)
  // Do mês em que o salário mudou, cada parte conta pelos dias que a folha paga; o 30 e o 31 são um só, e vale o último.
  const ultimoDia = ultimoDiaDoMes(mes)
  const dias = Array.from({ length: 30 }, (_, i) => somarDias(`${mes}-01`, i))
    .map(dia => (dia.startsWith(mes) ? dia : ultimoDia))
    .filter(dia => noContrato(vida, dia) && !deFerias(vida, dia) && !noInss(combinado, vida, dia, sabidoAte))
  const salarioEm = (dia: Dia) => naData(vida.salario, dia.endsWith('-30') ? ultimoDia : dia, sabidoAte)
  const salario = dias.length ? somaDe(dias, salarioEm) / dias.length : salarioEm(ultimoDia)
  return {
    VT: Math.min(gasto.VT, Math.round(salario * TETO_DO_TRANSPORTE)),
    VR: (gasto.VR * PARTE_DA_REFEICAO) / 100,
  }
}

/** Se um dia sem batida tem uma razão que o escritório já sabe, ou foi trabalhado. */
export function estaExplicado({ pessoas }: Combinado, vida: Vida, dia: Dia, sabidoAte: Dia): boolean {
  const { afastamento, trocas } = pessoas.get(vida.id)!
  const dentro = ({ de, ate }: { de: Dia; ate: Dia }) => de <= dia && dia <= ate
  return (
    vida.turnos.some(turno => turno.dia === dia && jaSeSabe(turno, sabidoAte)) ||
    deFerias(vida, dia) ||
    vida.ausencias.some(fora => dentro(fora) && fora.atestado && fora.atestado.sabe <= sabidoAte) ||
    (!!afastamento && dentro(afastamento) && afastamento.sabe <= sabidoAte) ||
    trocas.some(({ folga, sabe }) => folga === dia && sabe <= sabidoAte)
  )
}
