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
  if (!ehDiaIso(nascimento) || nascimento > dia) return null
  const anos = Number(dia.slice(0, 4)) - Number(nascimento.slice(0, 4))
  return dia.slice(5) < nascimento.slice(5) ? anos - 1 : anos
}

/** O banco recusaria o pagamento, e quem o prepara não tem como adivinhar a chave certa. */
export const problemaDaChave = (tipo: TipoDePix, chave: string): string | null =>
  chavePixValida(normalizarChaveDaRemessa(chave, tipo))
    ? null
    : 'Confira a chave PIX: ela precisa ser um celular com DDD, um e-mail ou uma chave aleatória, como no seu banco.'

type Config = Pick<EventosConfig, 'camposObrigatorios' | 'camposCadastro' | 'pedeDadosDoRecibo'>

/** A primeira coisa a corrigir, na ordem da tela; nula quando se pode seguir para o rosto. */
export function problemaDoCadastro(form: CadastroPeloLink, config: Config): string | null {
  const exige = new Set(camposExigidos(config, form.funcoes).map(({ id }) => id))
  const nome = form.nome.trim()
  if (nome.length < 5 || !nome.includes(' ')) return 'Escreva seu nome completo.'
  const cpf = soDigitos(form.cpf)
  if (cpf.length !== 11) return 'CPF incompleto.'
  if (!cpfValido(cpf)) return 'Confira o CPF — os números não fecham.'
  if (soDigitos(form.telefone).length < 10) return 'Telefone incompleto (use o DDD).'
  if (exige.has('dataNascimento') && !ehDiaIso(form.dataNascimento)) return 'Informe sua data de nascimento.'
  if (exige.has('endereco') && !form.endereco.trim()) return 'Informe seu endereço.'
  if (exige.has('email') && !form.email.trim()) return 'Informe seu e-mail.'
  // Vários endereços num campo só fariam do convite de uma pessoa uma carta a desconhecidos.
  if (form.email.trim() && !emailValido(form.email)) return 'Confira o seu e-mail.'
  if (form.dataNascimento) {
    const idade = idadeHoje(form.dataNascimento)
    if (idade === null || idade < 18) return 'É preciso ter 18 anos ou mais para se cadastrar.'
    if (idade > 90) return 'Confira a data de nascimento — o ano parece errado.'
  }
  if (!form.funcoes.length) return 'Escolha ao menos uma função.'
  const vigilante = form.funcoes.includes(VIGILANTE)
  if (vigilante && (!form.cnvNumero.trim() || !ehDiaIso(form.cnvValidade)))
    return 'Vigilante: informe número e validade da CNV.'
  if (vigilante && !ehDiaIso(form.reciclagemValidade)) return 'Vigilante: informe o vencimento da sua RECICLAGEM.'
  if (!form.pixChave.trim()) return 'Informe sua chave PIX — é nela que sua diária é paga.'
  if (form.pixTipo === 'cpf' && soDigitos(form.pixChave) !== cpf)
    return 'A chave PIX do tipo CPF precisa ser o seu próprio CPF.'
  const daChave = problemaDaChave(form.pixTipo, form.pixChave)
  if (daChave) return daChave
  const dosExtras = problemaDosExtras(camposExtrasPara(config, form.funcoes), form.extras)
  if (dosExtras) return dosExtras
  if (config.pedeDadosDoRecibo && form.nit.trim() && !pisValido(form.nit))
    return 'Confira o NIT (são 11 números, o mesmo do PIS/NIS) ou deixe em branco.'
  return form.aceite ? null : 'Confirme o aceite do uso dos dados para continuar.'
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
  const dados = { nit: soDigitos(nit) || null, ehMei: ehMei ? ehMei === 'sim' : null, outraFonte: outraFonte || null }
  return pede && Object.values(dados).some(valor => valor !== null) ? dados : null
}
