/*
 * Turns an employee record, a saved contact or a blank entry into a person ready to join a
 * signature request. Contact data is first reduced to valid, normalised values, and from those
 * come the default code channels, link channel and proofs. Callers then overlay what identifies
 * the origin.
 */
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { celularDaFicha } from '@/comunicacao/conversas/telefone'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { CANAIS_DO_CODIGO } from '../envelope/constantes'
import { celularNormalizado, emailNormalizado } from '../envelope/contatos'
import { novoIdLocal } from '../envelope/pedido'
import type { CanalDoCodigo, CanalDoLink, CapacidadesDeEnvio, ContatoDeAssinatura, PessoaDoEnvio } from '../tipos'

/**
 * Null or undefined means the environment has not said what it offers, which differs from an empty
 * list, where nothing is offered.
 */
export type Capacidades = CapacidadesDeEnvio | null | undefined

/** De um ambiente que não disse o que oferece, só não se espera SMS. */
export const oferece = (
  lista: CapacidadesDeEnvio['canais' | 'links'] | undefined,
  canal: CanalDoCodigo | CanalDoLink,
): boolean => (lista ? lista.some(item => item.canal === canal && item.disponivel) : canal !== 'sms')

/** Os canais para os quais a pessoa tem contato, entre os que o ambiente oferece. */
export function canaisPadraoDaPessoa(
  { email, celular }: Pick<PessoaDoEnvio, 'email' | 'celular'>,
  capacidades: Capacidades,
): Pick<PessoaDoEnvio, 'canais' | 'canalDoLink'> {
  // Any channel other than e-mail depends on the phone, so one valid number serves both SMS and
  // WhatsApp.
  const temContato = (canal: CanalDoCodigo) =>
    canal === 'email' ? emailValido(email) : celularNormalizado(celular) !== null
  // Codes may use several channels, but the link has one: e-mail first, then WhatsApp, else
  // 'link'.
  return {
    canais: CANAIS_DO_CODIGO.filter(canal => temContato(canal) && oferece(capacidades?.canais, canal)),
    canalDoLink:
      (['email', 'whatsapp'] as const).find(canal => temContato(canal) && oferece(capacidades?.links, canal)) ?? 'link',
  }
}

type Contatos = Pick<PessoaDoEnvio, 'nome' | 'cpf' | 'email' | 'celular'>

/** Quem tem CPF conhecido confirma-o ao assinar. */
export const provasPadraoDaPessoa = ({ cpf }: Pick<PessoaDoEnvio, 'cpf'>): PessoaDoEnvio['fatores'] =>
  cpfValido(cpf) ? ['cpf'] : []

/**
 * `ordem` 1 is provisional, since the position is known only once the person joins a list.
 */
const novaPessoa = (contatos: Contatos, capacidades: Capacidades): PessoaDoEnvio => ({
  id: novoIdLocal('p'),
  origem: 'fora',
  funcionarioId: null,
  ...contatos,
  papel: 'assinar',
  ordem: 1,
  fatores: provasPadraoDaPessoa(contatos),
  rubricarTodas: false,
  desligado: false,
  ...canaisPadraoDaPessoa(contatos, capacidades),
})

/**
 * Null capabilities do no harm here, as blank contacts match no channel.
 */
export const pessoaDeFora = (): PessoaDoEnvio => novaPessoa({ nome: '', cpf: '', email: '', celular: '' }, null)

interface ComContatos {
  nome?: string
  cpf?: string | null
  email?: string | null
  celular?: string | null
}

/**
 * Invalid data becomes an empty string instead of being carried along, so the defaults rest on
 * usable contacts.
 */
const contatosQueServem = ({ nome, cpf, email, celular }: ComContatos): Contatos => ({
  nome: nome?.trim() ?? '',
  cpf: cpfValido(cpf) ? soDigitos(cpf) : '',
  email: (emailValido(email ?? '') && emailNormalizado(email)) || '',
  celular: celularNormalizado(celular) ?? '',
})

/**
 * The fields after the spread must stay there, or the defaults 'fora' and null would overwrite the
 * link to the record.
 */
export const pessoaDoFuncionario = (ficha: Funcionario, capacidades: Capacidades): PessoaDoEnvio => ({
  ...novaPessoa(contatosQueServem({ ...ficha, celular: celularDaFicha(ficha) }), capacidades),
  origem: 'ficha',
  funcionarioId: ficha.id,
  desligado: !estaAtivaEm(ficha),
})

export const pessoaDoContato = (contato: ContatoDeAssinatura, capacidades: Capacidades): PessoaDoEnvio => ({
  ...novaPessoa(contatosQueServem(contato), capacidades),
  contatoId: contato.id,
})
