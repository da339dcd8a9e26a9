import { recusa } from '@nuvem/comum/erros'
import { paraMs } from '@/data/calendario/fuso'
import { lerFalha } from '@/sessao/erros/falha'
import type { CoberturaDoTurno, Turno } from '../../tipos'

const mesmoLugar = (a: CoberturaDoTurno, b: CoberturaDoTurno | undefined): boolean =>
  !a.funcionarioId || !b?.funcionarioId || a.funcionarioId === b.funcionarioId

/** A hora do servidor, que uma regra de gravação vê ainda como se guarda: sem rede, publica-se muito antes de lá chegar. */
const chegouEm = ({ criadoEm, publicadoEm }: Turno): number =>
  (criadoEm as { $i?: number } | undefined)?.$i ?? paraMs(criadoEm ?? publicadoEm) ?? 0

/** Quem outra pessoa pôs no mesmo lugar depois de quem escala ter visto a vaga: dois cobririam, e receberiam, por um. */
export function entraramEntretanto({ id, cobre, vagaVistaEm }: Turno, doDia: readonly Turno[]): Turno[] {
  if (!cobre || !vagaVistaEm) return []
  return doDia.filter(
    outro =>
      outro.id !== id &&
      outro.estado !== 'recusado' &&
      chegouEm(outro) > Date.parse(vagaVistaEm) &&
      !outro.cobre?.reforco &&
      (!!outro.remanejoId || (!!outro.cobre && outro.cobre.grupoId !== cobre.grupoId)) &&
      mesmoLugar(cobre, outro.cobre),
  )
}

export const recusaDoLugarPreenchido = () =>
  recusa('Outra pessoa acabou de preencher este lugar.', { lugarPreenchido: true })

/** A quem escala, pergunta-se então se quer dois. */
export const ehLugarPreenchido = (erro: unknown): boolean => lerFalha(erro).detalhes.lugarPreenchido === true
