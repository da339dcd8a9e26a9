/*
 * Turns what a person typed in the sign-up form into messages to show and into the receipt data to
 * keep. errosDoCadastro runs the field checks together and gives one entry per field, falsy when
 * there is nothing to correct. The config and the chosen functions decide which optional fields
 * become mandatory. contribuinteDoCadastro is independent of those checks and only reduces the
 * receipt answers to values or nulls. Nothing here changes the form it receives.
 */
import type { RespostaExtra, TipoDePix } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido, pisValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { chavePixValida } from '@/financeiro/pix/chavePix'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'
import { camposExigidos, camposExtrasPara, problemaDosExtras } from '../ajustes/cadastroExigido'
import { VIGILANTE } from '../noite/textosDosLinks'
import type { EventosConfig, RespostaDeOutraFonte } from '../tipos'

/** O que a pessoa preenche, como está na tela. */
export interface CadastroPeloLink {
  nome: string
  cpf: string
  telefone: string
  dataNascimento: Dia | ''
  endereco: string
  email: string
  funcoes: string[]
  cnvNumero: string
  cnvValidade: Dia | ''
  reciclagemValidade: Dia | ''
  pixTipo: TipoDePix
  pixChave: string
  extras: Record<string, RespostaExtra>
  nit: string
  ehMei: 'sim' | 'nao' | ''
  outraFonte: RespostaDeOutraFonte | ''
  aceite: boolean
}

export const CADASTRO_EM_BRANCO: CadastroPeloLink = {
  nome: '',
  cpf: '',
  telefone: '',
  dataNascimento: '',
  endereco: '',
  email: '',
  funcoes: [],
  cnvNumero: '',
  cnvValidade: '',
  reciclagemValidade: '',
  pixTipo: 'cpf',
  pixChave: '',
  extras: {},
  nit: '',
  ehMei: '',
  outraFonte: '',
  aceite: false,
}

/** Anos completos hoje; nula para uma data que não existe ou ainda não chegou. */
export function idadeHoje(nascimento: unknown, dia = hoje()): number | null {
  // ISO days sort as text in calendar order, so a plain comparison finds a future date. A birth on
  // dia itself passes and gives 0.
  if (!ehDiaIso(nascimento) || nascimento > dia) return null
  const anos = Number(dia.slice(0, 4)) - Number(nascimento.slice(0, 4))
  // What is left after slice(5) is month and day. Born 2000-08-20 and asked on 2018-08-19, '08-19'
  // < '08-20' takes one off 18 and gives 17; a day later it gives 18.
  return dia.slice(5) < nascimento.slice(5) ? anos - 1 : anos
}

/** O banco recusaria o pagamento, e quem o prepara não tem como adivinhar a chave certa. */
export const problemaDaChave = (tipo: TipoDePix, chave: string): string | null =>
  chavePixValida(normalizarChaveDaRemessa(chave, tipo))
    ? null
    : 'Confira a chave PIX: ela precisa ser um celular com DDD, um e-mail ou uma chave aleatória, como no seu banco.'

type Config = Pick<EventosConfig, 'camposObrigatorios' | 'camposCadastro' | 'pedeDadosDoRecibo'>

function problemaDoCpf(cpf: string): string | null {
  // The length comes first so that a half-typed number is called incomplete, and only eleven
  // digits reach the check of the verifying digits.
  if (soDigitos(cpf).length !== 11) return 'CPF incompleto.'
  return cpfValido(cpf) ? null : 'Confira o CPF — os números não fecham.'
}

function problemaDoNascimento(nascimento: Dia | '', exigido: boolean): string | null {
  // A mandatory date that is empty or malformed stops here. An optional one may stay empty, but
  // once filled it goes through the age limits below too.
  if (exigido && !ehDiaIso(nascimento)) return 'Informe sua data de nascimento.'
  if (!nascimento) return null
  const idade = idadeHoje(nascimento)
  // A null age, from an impossible or future date, gets the same message as a minor. Both ends of
  // the range are accepted: 18 and 90 pass, 17 and 91 do not.
  if (idade === null || idade < 18) return 'É preciso ter 18 anos ou mais para se cadastrar.'
  return idade > 90 ? 'Confira a data de nascimento — o ano parece errado.' : null
}

function problemaDoEmail(email: string, exigido: boolean): string | null {
  if (!email.trim()) return exigido ? 'Informe seu e-mail.' : null
  // Vários endereços num campo só fariam do convite de uma pessoa uma carta a desconhecidos.
  return emailValido(email) ? null : 'Confira o seu e-mail.'
}

function problemaDoPix({ pixTipo, pixChave, cpf }: CadastroPeloLink): string | null {
  if (!pixChave.trim()) return 'Informe sua chave PIX — é nela que sua diária é paga.'
  // Only digits are compared, so '52998224725' matches '529.982.247-25'. This runs before the
  // format check, so somebody else's valid CPF is also refused.
  if (pixTipo === 'cpf' && soDigitos(pixChave) !== soDigitos(cpf))
    return 'A chave PIX do tipo CPF precisa ser o seu próprio CPF.'
  return problemaDaChave(pixTipo, pixChave)
}

/** O que há para corrigir em cada campo, na ordem da tela. */
export function errosDoCadastro(form: CadastroPeloLink, config: Config) {
  // The mandatory ids depend on the functions chosen, so changing form.funcoes can change which
  // blanks count as errors.
  const exige = new Set(camposExigidos(config, form.funcoes).map(({ id }) => id))
  const nome = form.nome.trim()
  const vigilante = form.funcoes.includes(VIGILANTE)
  const semCnv = 'Vigilante: informe número e validade da CNV.'
  // Entries written as condition && message yield false when the field is fine, while the helpers
  // yield null; readers must test for truthiness, not for one of the two.
  return {
    nome: (nome.length < 5 || !nome.includes(' ')) && 'Escreva seu nome completo.',
    cpf: problemaDoCpf(form.cpf),
    telefone: soDigitos(form.telefone).length < 10 && 'Telefone incompleto (use o DDD).',
    dataNascimento: problemaDoNascimento(form.dataNascimento, exige.has('dataNascimento')),
    email: problemaDoEmail(form.email, exige.has('email')),
    endereco: exige.has('endereco') && !form.endereco.trim() && 'Informe seu endereço.',
    funcoes: !form.funcoes.length && 'Escolha ao menos uma função.',
    cnvNumero: vigilante && !form.cnvNumero.trim() && semCnv,
    cnvValidade: vigilante && !ehDiaIso(form.cnvValidade) && semCnv,
    reciclagemValidade:
      vigilante && !ehDiaIso(form.reciclagemValidade) && 'Vigilante: informe o vencimento da sua RECICLAGEM.',
    pixChave: problemaDoPix(form),
    extras: problemaDosExtras(camposExtrasPara(config, form.funcoes), form.extras),
    nit:
      !!config.pedeDadosDoRecibo &&
      !!form.nit.trim() &&
      !pisValido(form.nit) &&
      'Confira o NIT (são 11 números, o mesmo do PIS/NIS) ou deixe em branco.',
    aceite: !form.aceite && 'Confirme o aceite do uso dos dados para continuar.',
  }
}

export interface Contribuinte {
  nit: string | null
  ehMei: boolean | null
  outraFonte: RespostaDeOutraFonte | null
}

/** O que a pessoa declara para o recibo; nulo quando não se pergunta ou ela não disse nada. */
export function contribuinteDoCadastro(
  { nit, ehMei, outraFonte }: CadastroPeloLink,
  pede: boolean | undefined,
): Contribuinte | null {
  // An unanswered ehMei stays null, while 'nao' becomes false. The two must remain distinct, since
  // false is an answer.
  const dados = { nit: soDigitos(nit) || null, ehMei: ehMei ? ehMei === 'sim' : null, outraFonte: outraFonte || null }
  // The test is against null and not truthiness: with only ehMei 'nao' the values are null, false,
  // null, and the record is still returned.
  return pede && Object.values(dados).some(valor => valor !== null) ? dados : null
}
