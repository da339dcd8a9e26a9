/*
 * Builds a signer entry from an employee record, keeping only contact details that pass
 * validation. A channel survives when the record has a contact for it and the environment offers
 * it, and the link channel falls back to 'link' when neither e-mail nor WhatsApp qualifies.
 */
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { CANAIS_DO_CODIGO } from '../envelope/constantes'
import { celularNormalizado, emailNormalizado } from '../envelope/contatos'
import { novoIdLocal } from '../envelope/pedido'
import type { CanalDoCodigo, CanalDoLink, CapacidadesDeEnvio, SignatarioDoPedido } from '../tipos'

/** De um ambiente que não disse o que oferece, só não se espera SMS. */
export const oferece = (
  lista: CapacidadesDeEnvio['canais' | 'links'] | undefined,
  canal: CanalDoCodigo | CanalDoLink,
): boolean => (lista ? lista.some(item => item.canal === canal && item.disponivel) : canal !== 'sms')

/** Com os canais para os quais a ficha tem contato, entre os que o ambiente oferece. */
export function pessoaDoFuncionario(
  ficha: Funcionario,
  capacidades: CapacidadesDeEnvio | null | undefined,
): SignatarioDoPedido & { desligado: boolean } {
  // An address that fails validation becomes null, which temContato reads as having no e-mail at
  // all.
  const email = emailValido(ficha.email ?? '') ? emailNormalizado(ficha.email) : null
  const celular = celularNormalizado(ficha.celular)
  // Every channel except 'email' depends on the mobile number. A record with only a valid mobile
  // never gets 'email'; one with neither contact ends with canais empty and canalDoLink 'link'.
  const temContato = (canal: CanalDoCodigo) => (canal === 'email' ? email : celular) !== null
  return {
    id: novoIdLocal('p'),
    nome: ficha.nome?.trim() ?? '',
    cpf: cpfValido(ficha.cpf) ? soDigitos(ficha.cpf) : null,
    email,
    celular,
    papel: 'assinar',
    ordem: 1,
    fatores: [],
    rubricarTodas: false,
    canais: CANAIS_DO_CODIGO.filter(canal => temContato(canal) && oferece(capacidades?.canais, canal)),
    canalDoLink:
      (['email', 'whatsapp'] as const).find(canal => temContato(canal) && oferece(capacidades?.links, canal)) ?? 'link',
    funcionarioId: ficha.id,
    desligado: !estaAtivaEm(ficha),
  }
}
