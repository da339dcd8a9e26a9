/*
 * Gathers and checks what an eSocial operation on one person starts from: the record, its company,
 * the environment and the events that count for the employer. The reads go through the mesa
 * received from the caller, and a missing record or a mismatched company ends in a
 * `RecusaDoEsocial`.
 */
import { z } from 'zod'
import type { MesaDaSaida } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Funcionario } from '@/cadastro/tipos'
import { umId } from '@/data/servidor/umId'
import { quemEnviaOEsocial } from '../../empregador/convivencia'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { motivoEscrito } from '../../eventos/servidor/pedidoSobreEvento'
import { doEmpregador, type EventoDaPessoa } from '../vinculo'

export const pedidoComMotivo = z.object({ empresaId: umId, funcionarioId: umId, motivo: motivoEscrito })

/**
 * Hands over the same `t`, `raiz`, `ator` and `agora`, so the termination code works with the
 * handles and the clock of the mesa it was called from.
 */
export const mesaDaSaida = ({ t, raiz, ator, agora }: MesaDoEsocial, funcionarioId: string): MesaDaSaida => ({
  t,
  raiz,
  ator,
  agora,
  funcionarioId,
})

export async function fichaPedida(mesa: MesaDoEsocial, funcionarioId: string | undefined): Promise<Funcionario> {
  // An undefined or empty id skips the read and gets the same refusal as a record that does not
  // exist.
  const ficha = funcionarioId && (await mesa.ler<Funcionario>('funcionarios', funcionarioId))
  if (!ficha) throw new RecusaDoEsocial('A ficha não foi encontrada.')
  return ficha
}

/** De todas as empresas e de todos os ambientes. */
export const eventosDaPessoa = (mesa: MesaDoEsocial, funcionarioId: string) =>
  mesa.eventos<EventoDaPessoa>(['referencia.funcionarioId', '==', funcionarioId])

export async function lerPessoa(
  mesa: MesaDoEsocial,
  { empresaId, funcionarioId }: { empresaId: string; funcionarioId: string },
) {
  const ficha = await fichaPedida(mesa, funcionarioId)
  const empresa = await mesa.empresa(empresaId)
  // The company comes from the request, so one prepared before a transfer is refused once the
  // record has moved.
  if (ficha.empresaId !== empresaId) throw new RecusaDoEsocial('Esta pessoa não é desta empresa.')
  // The person's events are read without regard to company, then narrowed to the ids that
  // `mesa.doEmpregador` gives for this one.
  return {
    ficha,
    empresa,
    ambiente: await mesa.ambiente(empresaId),
    convivencia: quemEnviaOEsocial(empresa.esocial).quem === 'anterior',
    eventos: doEmpregador(await eventosDaPessoa(mesa, funcionarioId), await mesa.doEmpregador(empresaId)),
  }
}

/** De qualquer estabelecimento: um mês fecha-se para o CNPJ inteiro. */
export const lerFechamentos = async (mesa: MesaDoEsocial, empresaId: string) =>
  mesa.eventos<EventoDaPessoa>(
    ['empresaId', 'in', await mesa.doEmpregador(empresaId)],
    ['codigo', 'in', ['S-1298', 'S-1299']],
  )
