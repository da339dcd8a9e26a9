/*
 * Holds the form for a new client, its steps, its checks and the suggestions it makes for name and
 * code. The checks are pure: what only the server knows comes in as an argument and is combined
 * with the local rules, field by field. Each step sees its own fields, and the last one sees them
 * all, which lets etapaDoErro find where to send the person back. Suggestions are recomputed by
 * comparing the form with its earlier state, so no flag records what was typed.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ENDERECO_VAZIO } from '@/cadastro/empresas/endereco'
import type { EnderecoEmPartes, FichaDaReceita } from '@/cadastro/tipos'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { type ErrosPorCampo, porCampo } from '@/data/ui/formulario/errosPorCampo'
import { ehIdDeAmbiente } from '@/sessao/ajustes'

export interface FormularioDoNovoCliente {
  /** O código com que as pessoas entram; é também o id do ambiente. */
  orgId: string
  /** De uma criação só: quem aperta de novo, depois de uma queda, continua a mesma. */
  criacaoId: string
  nomeDoAmbiente: string
  /**
   * When true, the CNPJ and the company name are no longer required, and the request leaves the
   * company out.
   */
  semCnpj: boolean
  cnpj: string
  razaoSocial: string
  nomeFantasia: string
  telefone: string
  emailContato: string
  end: EnderecoEmPartes
  receita: FichaDaReceita | null
  adminNome: string
  adminEmail: string
  adminWhatsapp: string
  logoDataUrl: string
  /** Vazia, fica a cor do sistema. */
  cor: string
  iniciarImplantacao: boolean
}

/**
 * A function and not a constant, so that each new form has its own criacaoId; a shared one would
 * make two clients look like the same creation. The empty address, however, is one object shared
 * by these forms: replace it, don't change it in place.
 */
export const formularioVazio = (): FormularioDoNovoCliente => ({
  orgId: '',
  criacaoId: novoId(),
  nomeDoAmbiente: '',
  semCnpj: false,
  cnpj: '',
  razaoSocial: '',
  nomeFantasia: '',
  telefone: '',
  emailContato: '',
  end: ENDERECO_VAZIO,
  receita: null,
  adminNome: '',
  adminEmail: '',
  adminWhatsapp: '',
  logoDataUrl: '',
  cor: '',
  iniciarImplantacao: true,
})

/**
 * The order is a rule: etapaDoErro returns the first step with an error. "conferir" must stay
 * last, because it repeats the errors of the other two and would otherwise win.
 */
export const ETAPAS = [
  { id: 'empresa', titulo: 'Empresa', detalhe: 'Os dados e o código dela' },
  { id: 'acesso', titulo: 'Acesso', detalhe: 'Quem administra e a marca' },
  { id: 'conferir', titulo: 'Conferir', detalhe: 'Revisar e criar' },
] as const
export type EtapaDoNovoCliente = (typeof ETAPAS)[number]['id']

/** O que só o servidor sabe do código e do e-mail escolhidos. */
export interface DisponibilidadeDoNovoCliente {
  /**
   * Absent while the server has not answered, and then it gives no error.
   */
  id?: 'livre' | 'usado' | 'reservado'
  email?: 'livre' | 'outro-ambiente'
  /** O outro ambiente, quando se pode dizer. */
  emailEm?: string
}

const CODIGO = /^[a-z0-9-]{3,30}$/
/**
 * The pattern alone lets "-nova" through; ehIdDeAmbiente is what refuses it.
 */
export const ehCodigoDeCliente = (codigo: string): boolean => CODIGO.test(codigo) && ehIdDeAmbiente(codigo)

/**
 * The keys are the states of the code other than "livre", and problemaNoCodigo uses the state as
 * the index. A new state needs its phrase here.
 */
export const FRASES_DO_CODIGO = {
  usado: 'Já existe um ambiente com este código. Escolha outro.',
  reservado: 'Este código é reservado pelo sistema. Escolha outro.',
} as const
export const fraseDoEmailOcupado = (emailEm?: string): string =>
  `Este e-mail já entra em outro ambiente${emailEm ? ` (${emailEm})` : ''}. Use outro.`

function problemaNoCnpj(digitado: string): string | null {
  const cnpj = limparDocumento(digitado)
  const faltam = 14 - cnpj.length
  // Comes before the count, or an empty field would say that 14 characters are missing.
  if (!cnpj) return 'Informe o CNPJ ou marque que ainda não tem.'
  // With 13 characters, 14 - 13 gives 1 and the singular. Longer text makes the number negative
  // and goes on to cnpjValido.
  if (faltam > 0) return `Faltam ${faltam} ${faltam === 1 ? 'caractere' : 'caracteres'}.`
  return cnpjValido(cnpj) ? null : 'O dígito não confere: algum número está trocado.'
}

function problemaNoCodigo(codigo: string, id: DisponibilidadeDoNovoCliente['id']): string | null {
  // The format comes first: the server's answer only matters for a code that could exist.
  if (!ehCodigoDeCliente(codigo)) return 'Use de 3 a 30 letras minúsculas, números e hífen.'
  return id && id !== 'livre' ? FRASES_DO_CODIGO[id] : null
}

function problemaNoEmail(digitado: string, { email, emailEm }: DisponibilidadeDoNovoCliente): string | null {
  if (!digitado.trim()) return 'Informe o e-mail de quem administra.'
  if (!emailValido(digitado)) return 'Confira o e-mail.'
  // Reached only with a well-formed address, and adds the name of the other environment when it is
  // known.
  return email === 'outro-ambiente' ? fraseDoEmailOcupado(emailEm) : null
}

type ErrosDoNovoCliente = ErrosPorCampo<keyof FormularioDoNovoCliente>

/**
 * A text of false or null means that the field has no error, which is why the conditions can be
 * written with &&.
 */
const errosDaEmpresa = (form: FormularioDoNovoCliente, disponibilidade: DisponibilidadeDoNovoCliente) =>
  porCampo<keyof FormularioDoNovoCliente>([
    { campo: 'cnpj', texto: !form.semCnpj && problemaNoCnpj(form.cnpj) },
    { campo: 'razaoSocial', texto: !form.semCnpj && !form.razaoSocial.trim() && 'Informe a razão social.' },
    {
      campo: 'nomeDoAmbiente',
      texto: !form.nomeDoAmbiente.trim() && 'Informe como a empresa vai aparecer no sistema.',
    },
    { campo: 'orgId', texto: problemaNoCodigo(form.orgId, disponibilidade.id) },
  ])

const errosDoAcesso = (form: FormularioDoNovoCliente, disponibilidade: DisponibilidadeDoNovoCliente) =>
  porCampo<keyof FormularioDoNovoCliente>([
    { campo: 'adminNome', texto: !form.adminNome.trim() && 'Informe o nome de quem administra.' },
    { campo: 'adminEmail', texto: problemaNoEmail(form.adminEmail, disponibilidade) },
  ])

/** O que falta na etapa, por campo; "conferir" responde pelas duas. */
export const conferirNovoCliente = (
  form: FormularioDoNovoCliente,
  etapa: EtapaDoNovoCliente,
  disponibilidade: DisponibilidadeDoNovoCliente,
): ErrosDoNovoCliente => ({
  ...(etapa !== 'acesso' && errosDaEmpresa(form, disponibilidade)),
  ...(etapa !== 'empresa' && errosDoAcesso(form, disponibilidade)),
})

/** Onde está o primeiro campo que falta; nula sem nenhum. */
export const etapaDoErro = (
  form: FormularioDoNovoCliente,
  disponibilidade: DisponibilidadeDoNovoCliente,
): EtapaDoNovoCliente | null =>
  ETAPAS.find(({ id }) => Object.keys(conferirNovoCliente(form, id, disponibilidade)).length > 0)?.id ?? null

/** "Atalaia Serviços Ltda" sugere "atalaia-servicos". */
export const codigoSugerido = (nome: string): string =>
  nome
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/\b(ltda|eireli|me|epp|s\/?a)\b\.?/g, ' ')
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 30)
    .replace(/^-+|-+$/g, '')

/**
 * The trade name wins, and the company name serves when it is empty.
 */
const nomeSugerido = ({ nomeFantasia, razaoSocial }: FormularioDoNovoCliente) => nomeFantasia || razaoSocial

/**
 * O nome e o código que a empresa sugere, enquanto ninguém digitou outros. Os que vieram da empresa de `antes`, de um CNPJ
 * trocado, saem com ela: o código não muda depois.
 */
export function comSugestoes(form: FormularioDoNovoCliente, antes = form): FormularioDoNovoCliente {
  // A name equal to the earlier suggestion counts as not typed. If the company changes from "Outra
  // Ltda" to "Nova Ltda" while the name is still "Outra Ltda", this gives false and the next line
  // takes "Nova Ltda". An empty name also falls to the suggestion.
  const nomeDigitado = form.nomeDoAmbiente !== nomeSugerido(antes) && form.nomeDoAmbiente
  const nomeDoAmbiente = nomeDigitado || nomeSugerido(form)
  // The code follows the name of the environment, not the company, so it is compared with what the
  // earlier name would suggest. "outra" came from "Outra Ltda" and becomes "nova"; "gd" did not
  // come from "Guarda" and stays.
  const codigoDigitado = form.orgId !== codigoSugerido(antes.nomeDoAmbiente) && form.orgId
  // Must use the name just chosen, not the one in the form, or the code would lag one company
  // behind. The form received is not changed.
  return { ...form, nomeDoAmbiente, orgId: codigoDigitado || codigoSugerido(nomeDoAmbiente) }
}
