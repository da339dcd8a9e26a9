import { emailValido } from '@/data/texto/email'
import { PRAZO_EM_DIAS } from '../envelope/constantes'
import type { CapacidadesDeEnvio, PedidoDeEnvelope } from '../tipos'
import { oferece } from './pessoaDoFuncionario'

/** O que impede o envio, em frases inteiras. */
export function validarRascunho(
  { prazoDias, signatarios }: PedidoDeEnvelope,
  capacidades: CapacidadesDeEnvio | null | undefined,
): string[] {
  const { minimo, maximo } = PRAZO_EM_DIAS
  const dasPessoas = signatarios.flatMap(({ nome, canais, email }) => {
    if (!nome) return ['Há uma pessoa sem nome.']
    if (canais.includes('email') && !emailValido(email ?? '')) return [`${nome}: sem e-mail válido.`]
    return canais.some(canal => oferece(capacidades?.canais, canal))
      ? []
      : [`${nome}: nenhum canal disponível para o código.`]
  })
  const prazoServe = Number.isInteger(prazoDias) && prazoDias >= minimo && prazoDias <= maximo
  return prazoServe ? dasPessoas : [`O prazo vai de ${minimo} a ${maximo} dias.`, ...dasPessoas]
}
