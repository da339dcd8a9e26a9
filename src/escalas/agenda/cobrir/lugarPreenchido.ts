import { recusa } from '@nuvem/comum/erros'
import { paraMs } from '@/data/calendario/fuso'
import { lerFalha } from '@/sessao/erros/falha'
import type { CoberturaDoTurno, Turno } from '../../tipos'
import { fimDoTurno, inicioDoTurno } from '../turno'

const mesmoLugar = (a: CoberturaDoTurno, b: CoberturaDoTurno | undefined): boolean =>
  !a.funcionarioId || !b?.funcionarioId || a.funcionarioId === b.funcionarioId

/** Sem se saber a que horas começa um deles, conta-se que sim. */
function mesmasHoras(a: Turno, b: Turno): boolean {
  const [deA, deB] = [inicioDoTurno(a), inicioDoTurno(b)]
  return deA === null || deB === null || (deA < fimDoTurno(b) && deB < fimDoTurno(a))
}

/** A hora do servidor, que uma regra de gravação vê ainda como se guarda: sem rede, publica-se muito antes de lá chegar. */
const chegouEm = ({ criadoEm, publicadoEm }: Turno): number =>
  (criadoEm as { $i?: number } | undefined)?.$i ?? paraMs(criadoEm ?? publicadoEm) ?? 0

/**
 * Quem se pôs no mesmo lugar, às mesmas horas, depois de quem escala ter visto a vaga: dois cobririam, e receberiam, por um. Se alguém
 * está em nome de quem se cobre, só esse conta.
 */
export function entraramEntretanto(turno: Turno, doDia: readonly Turno[]): Turno[] {
  const { id, cobre, vagaVistaEm } = turno
  if (!cobre || !vagaVistaEm) return []
  const entraram = doDia.filter(
    outro =>
      outro.id !== id &&
      outro.estado !== 'recusado' &&
      chegouEm(outro) > Date.parse(vagaVistaEm) &&
      !outro.cobre?.reforco &&
      (!!outro.remanejoId || (!!outro.cobre && outro.cobre.grupoId !== cobre.grupoId)) &&
      mesmoLugar(cobre, outro.cobre) &&
      mesmasHoras(turno, outro),
  )
  const noNomeDela = entraram.filter(outro => cobre.funcionarioId && outro.cobre?.funcionarioId)
  return noNomeDela.length ? noNomeDela : entraram
}

export const recusaDoLugarPreenchido = () => recusa('Este lugar já está coberto.', { lugarPreenchido: true })

/** A quem escala, pergunta-se então se quer dois. */
export const ehLugarPreenchido = (erro: unknown): boolean => lerFalha(erro).detalhes.lugarPreenchido === true
