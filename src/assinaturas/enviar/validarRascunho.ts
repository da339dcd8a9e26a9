/*
 * Turns a draft and what the environment can offer into the sentences that say why it can't be
 * sent; an empty list means no obstacle was found. Each check is written as a condition followed
 * by its sentence, so it yields either the sentence or false, and semVazios drops the false ones.
 * validarRascunho joins three groups in order: the document, the people, then deadline, message,
 * fields and reminder. What concerns one person is gathered without the name, which is put in
 * front at the end, so the channel checks can also be asked for alone.
 */
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import {
  DIAS_ENTRE_LEMBRETES,
  MAXIMO_DE_CAMPOS,
  MAXIMO_DE_ETIQUETAS,
  MAXIMO_DO_TITULO,
  maximoDeArquivosPorEnvio,
  maximoDeSignatarios,
  PRAZO_EM_DIAS,
  ROTULOS_DOS_CANAIS,
  tamanhoMaximoDaMensagem,
} from '../envelope/constantes'
import { celularNormalizado, contatosRepetidos } from '../envelope/contatos'
import { problemasDoLembrete } from '../envelope/lembrete'
import { problemasDosMetodos } from '../envelope/metodos'
import { contaComoSignatario, nomeDe } from '../envelope/situacao'
import { normalizarPasta } from '../organizar/pastas'
import type { CanalDoCodigo, ModoDoEnvelope, PedidoDeEnvelope, SignatarioDoPedido } from '../tipos'
import { type Capacidades, oferece } from './pessoaDoEnvio'

/**
 * Only false means "no problem". Conditions on optional text are therefore turned into booleans
 * first (!!cpf): a bare empty string would pass semVazios and come out as a blank sentence.
 */
type Problema = string | false

/** Sem onde receber o código ninguém assina: diz-se o que falta, e onde se preenche. */
function semCanalParaOCodigo({ email, celular, funcionarioId }: SignatarioDoPedido, capacidades: Capacidades): string {
  // One offered channel is enough: WhatsApp and SMS both need the same cell phone number.
  const oferecido = (...canais: CanalDoCodigo[]) => canais.some(canal => oferece(capacidades?.canais, canal))
  const contatos = [
    oferecido('email') && { nome: 'e-mail', tem: email },
    oferecido('whatsapp', 'sms') && { nome: 'celular', tem: celular },
  ]
  const servem = contatos.filter(contato => contato !== false)
  // If no offered channel uses a contact, or the person already has one of those contacts, filling
  // in data would not help, so the sentence is the general one.
  if (!servem.length || servem.some(({ tem }) => tem)) return 'nenhum canal disponível para o código.'
  const onde = funcionarioId ? ' Preencha na ficha, em Colaboradores.' : ''
  // With e-mail and SMS offered and both contacts missing, this reads "sem e-mail nem celular para
  // receber o código."; with only SMS offered, "sem celular para receber o código."
  return `sem ${servem.map(({ nome }) => nome).join(' nem ')} para receber o código.${onde}`
}

const semVazios = (problemas: readonly Problema[]): string[] => problemas.filter(problema => problema !== false)

function problemasDosCanais(pessoa: SignatarioDoPedido, capacidades: Capacidades): Problema[] {
  const { canais, canalDoLink, email, celular } = pessoa
  // Code channels and link channel go into one set, so a contact used for both is complained of
  // once: codes by SMS and link by WhatsApp give a single "sem celular válido."
  const usados = new Set<string>([...canais, canalDoLink])
  // Whoever only receives a copy needs a valid e-mail whatever channel was chosen; the second
  // check leaves them out so the same lack isn't told twice. A signer with no code channel at all
  // also falls into semCanalParaOCodigo, since some is false on an empty list.
  return [
    !contaComoSignatario(pessoa) &&
      !emailValido(email ?? '') &&
      'sem e-mail válido, e é por ele que a cópia vai a quem só a recebe.',
    contaComoSignatario(pessoa) && usados.has('email') && !emailValido(email ?? '') && 'sem e-mail válido.',
    (usados.has('whatsapp') || usados.has('sms')) && !celularNormalizado(celular) && 'sem celular válido.',
    contaComoSignatario(pessoa) &&
      !canais.some(canal => oferece(capacidades?.canais, canal)) &&
      semCanalParaOCodigo(pessoa, capacidades),
    !!capacidades &&
      !oferece(capacidades.links, canalDoLink) &&
      `o link não pode ir por ${ROTULOS_DOS_CANAIS[canalDoLink]} neste ambiente.`,
  ]
}

/** Os que falam de por onde o link e o código chegam à pessoa, como `validarRascunho` os diz. */
export const frasesDosCanais = (pessoa: SignatarioDoPedido, capacidades: Capacidades): string[] =>
  semVazios(problemasDosCanais(pessoa, capacidades)).map(dito => `${nomeDe(pessoa)}: ${dito}`)

function problemasDaPessoa(pessoa: SignatarioDoPedido, modo: ModoDoEnvelope, capacidades: Capacidades): string[] {
  // Without a name there is nothing to put before the other sentences, so this one stands alone.
  // Several nameless people give the same sentence, which the Set in validarRascunho reduces to
  // one.
  if (!pessoa.nome.trim()) return ['Há uma pessoa sem nome.']
  const { fatores, cpf, anexoPedido, canalDoLink, usuarioId, metodos = [] } = pessoa
  // The two CPF sentences exclude each other: one needs a CPF filled in, the other needs it empty.
  // A method with no entry or no reason in capacidades becomes false and says nothing.
  const ditos = semVazios([
    ...problemasDosCanais(pessoa, capacidades),
    !!cpf && !cpfValido(cpf) && 'o CPF não confere.',
    fatores.includes('cpf') && !cpf && 'cadastre o CPF para pedir que a pessoa o confirme.',
    fatores.includes('anexo') && !anexoPedido?.trim() && 'diga qual anexo a pessoa deve enviar.',
    ...metodos.map(metodo => capacidades?.metodos?.find(({ canal }) => canal === metodo)?.motivo ?? false),
    canalDoLink === 'painel' && !usuarioId && 'só quem assina pela empresa recebe em Minhas assinaturas.',
  ])
  const nome = nomeDe(pessoa)
  return [...ditos.map(dito => `${nome}: ${dito}`), ...problemasDosMetodos(pessoa, modo, cpfValido)]
}

/**
 * Both ends count. Fractions and NaN fail even inside the range, so 2.5 is refused between 0 and
 * 5.
 */
const entre = (n: number, de: number, ate: number) => Number.isInteger(n) && n >= de && n <= ate

/** Os arquivos e como o documento se chama e se guarda. */
export const problemasDoDocumento = ({
  titulo,
  pasta,
  etiquetas = [],
  documentos,
}: Pick<PedidoDeEnvelope, 'titulo' | 'pasta' | 'etiquetas' | 'documentos'>): string[] =>
  semVazios([
    !titulo.trim() && 'Dê um título ao documento.',
    titulo.trim().length > MAXIMO_DO_TITULO && `O título passa de ${MAXIMO_DO_TITULO} letras.`,
    normalizarPasta(pasta) === null && 'Pasta com nível demais (até 4) ou nome grande demais.',
    etiquetas.length > MAXIMO_DE_ETIQUETAS && `No máximo ${MAXIMO_DE_ETIQUETAS} etiquetas por documento.`,
    !documentos.length && 'Escolha ao menos um arquivo.',
    documentos.length > maximoDeArquivosPorEnvio && `No máximo ${maximoDeArquivosPorEnvio} arquivos por envio.`,
  ])

/** Quem recebe: se há alguém, e se o link e o código têm por onde chegar a cada um. */
export const problemasDasPessoas = (
  { signatarios, modo }: Pick<PedidoDeEnvelope, 'signatarios' | 'modo'>,
  capacidades: Capacidades,
): string[] => [
  ...semVazios([
    !signatarios.length && 'Inclua quem vai receber o documento.',
    signatarios.length > maximoDeSignatarios && `No máximo ${maximoDeSignatarios} pessoas por documento.`,
    signatarios.length > 0 &&
      !signatarios.some(contaComoSignatario) &&
      'Ao menos uma pessoa tem de assinar ou responder: todas só recebem a cópia.',
  ]),
  ...signatarios.flatMap(pessoa => problemasDaPessoa(pessoa, modo, capacidades)),
  ...contatosRepetidos(signatarios),
]

/**
 * The interval in days is checked only when there is no lembrete; when there is one,
 * problemasDoLembrete judges it instead. Zero days passes and means no reminder.
 */
function problemasDasCondicoes(pedido: PedidoDeEnvelope): string[] {
  const { mensagem, prazoDias, lembrete, lembreteACadaDias, campos } = pedido
  const { minimo, maximo } = PRAZO_EM_DIAS
  return [
    ...semVazios([
      campos.length > MAXIMO_DE_CAMPOS && `No máximo ${MAXIMO_DE_CAMPOS} campos por documento.`,
      mensagem.length > tamanhoMaximoDaMensagem && `A mensagem passa de ${tamanhoMaximoDaMensagem} letras.`,
      !entre(prazoDias, minimo, maximo) && `O prazo vai de ${minimo} a ${maximo} dias.`,
      !lembrete &&
        !entre(lembreteACadaDias, 0, DIAS_ENTRE_LEMBRETES.maximo) &&
        `O lembrete vai de 0 (sem lembrete) a ${DIAS_ENTRE_LEMBRETES.maximo} dias.`,
    ]),
    ...(lembrete ? problemasDoLembrete(lembrete) : []),
  ]
}

/** O que impede o envio, em frases inteiras, sem repetir e sempre na mesma ordem. A página e o servidor perguntam o mesmo. */
export const validarRascunho = (pedido: PedidoDeEnvelope, capacidades: Capacidades): string[] => [
  ...new Set([
    ...problemasDoDocumento(pedido),
    ...problemasDasPessoas(pedido, capacidades),
    ...problemasDasCondicoes(pedido),
  ]),
]
