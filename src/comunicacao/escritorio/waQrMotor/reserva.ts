/*
 * Turns the stored state of a group's reserve administrator into one of four states and the text
 * that goes with it.
 */
import type { ReservaDoGrupo } from '../tipos'

const DEPOIS_DO_CONVITE =
  'O link foi mandado ao número reserva; quando ele entrar, toque em "Colocar o reserva como administrador".'

/** Como está, num grupo, o número que o administra se o do escritório for bloqueado. */
export function estadoDoReserva(reserva: Partial<ReservaDoGrupo> | null | undefined): {
  estado: 'sem' | 'ok' | 'pendente' | 'falhou'
  texto: string
} {
  const { estado, motivo } = reserva ?? {}
  const com = 'Administrador reserva:'
  // Covers both a missing record and a record without estado.
  if (!estado) return { estado: 'sem', texto: `${com} não colocado neste grupo.` }
  if (estado === 'ok') return { estado, texto: `${com} ok.` }
  if (estado === 'pendente') return { estado, texto: `${com} pendente (na fila do computador do escritório).` }
  // An invitation sent by link is still pending, as the person has yet to enter and be promoted.
  if (estado === 'convite')
    return {
      estado: 'pendente',
      texto: `${com} pendente — ${motivo || 'o WhatsApp não deixou adicionar'} ${DEPOIS_DO_CONVITE}`,
    }
  // Any other value ends here, including one the type does not foresee.
  return { estado: 'falhou', texto: `${com} falhou — ${motivo || 'motivo não informado'}` }
}
