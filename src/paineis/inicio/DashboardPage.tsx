/*
 * Chooses the home screen by role: Cliente and Colaborador have their own, and any other role, or
 * no role yet, gets OperacaoAgora.
 */
import type { FunctionComponent } from 'react'
import { useAuth } from '@/sessao/contexto'
import type { PapelBase } from '@/sessao/tipos'
import { InicioDoCliente } from './InicioDoCliente'
import { InicioDoColaborador } from './InicioDoColaborador'
import { OperacaoAgora } from './OperacaoAgora'

const INICIOS: Partial<Record<PapelBase, FunctionComponent>> = {
  Cliente: InicioDoCliente,
  Colaborador: InicioDoColaborador,
}

export function DashboardPage() {
  const { role } = useAuth()
  const Inicio = (role && INICIOS[role]) || OperacaoAgora
  return <Inicio />
}
