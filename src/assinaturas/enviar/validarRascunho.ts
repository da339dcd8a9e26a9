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
import type { CapacidadesDeEnvio, PedidoDeEnvelope, SignatarioDoPedido } from '../tipos'
import { oferece } from './pessoaDoFuncionario'

type Capacidades = CapacidadesDeEnvio | null | undefined
type Problema = string | false

const semVazios = (problemas: readonly Problema[]): string[] => problemas.filter(problema => problema !== false)

function problemasDoContato(pessoa: SignatarioDoPedido, capacidades: Capacidades): Problema[] {
  const { canais, canalDoLink, email, celular } = pessoa
  const usados = new Set<string>([...canais, canalDoLink])
  return [
    usados.has('email') && !emailValido(email ?? '') && 'sem e-mail válido.',
    (usados.has('whatsapp') || usados.has('sms')) && !celularNormalizado(celular) && 'sem celular válido.',
    contaComoSignatario(pessoa) &&
      !canais.some(canal => oferece(capacidades?.canais, canal)) &&
      'nenhum canal disponível para o código.',
    !!capacidades &&
      !oferece(capacidades.links, canalDoLink) &&
      `o link não pode ir por ${ROTULOS_DOS_CANAIS[canalDoLink]} neste ambiente.`,
  ]
}

function problemasDaPessoa(pessoa: SignatarioDoPedido, { modo }: PedidoDeEnvelope, capacidades: Capacidades): string[] {
  if (!pessoa.nome.trim()) return ['Há uma pessoa sem nome.']
  const { fatores, cpf, anexoPedido, canalDoLink, usuarioId } = pessoa
  const ditos = semVazios([
    ...problemasDoContato(pessoa, capacidades),
    !!cpf && !cpfValido(cpf) && 'o CPF não confere.',
    fatores.includes('cpf') && !cpf && 'cadastre o CPF para pedir que a pessoa o confirme.',
    fatores.includes('anexo') && !anexoPedido?.trim() && 'diga qual anexo a pessoa deve enviar.',
    canalDoLink === 'painel' && !usuarioId && 'só quem assina pela empresa recebe em Minhas assinaturas.',
  ])
  const nome = nomeDe(pessoa)
  return [...ditos.map(dito => `${nome}: ${dito}`), ...problemasDosMetodos(pessoa, modo, cpfValido)]
}

/** O que impede o envio, em frases inteiras, sem repetir e sempre na mesma ordem. A página e o servidor perguntam o mesmo. */
export function validarRascunho(pedido: PedidoDeEnvelope, capacidades: Capacidades): string[] {
  const { titulo, mensagem, prazoDias, lembrete, lembreteACadaDias, documentos, signatarios, campos, etiquetas } =
    pedido
  const { minimo, maximo } = PRAZO_EM_DIAS
  const entre = (n: number, de: number, ate: number) => Number.isInteger(n) && n >= de && n <= ate
  const problemas = [
    ...semVazios([
      !titulo.trim() && 'Dê um título ao documento.',
      titulo.trim().length > MAXIMO_DO_TITULO && `O título passa de ${MAXIMO_DO_TITULO} letras.`,
      normalizarPasta(pedido.pasta) === null && 'Pasta com nível demais (até 4) ou nome grande demais.',
      (etiquetas?.length ?? 0) > MAXIMO_DE_ETIQUETAS && `No máximo ${MAXIMO_DE_ETIQUETAS} etiquetas por documento.`,
      !documentos.length && 'Escolha ao menos um arquivo.',
      documentos.length > maximoDeArquivosPorEnvio && `No máximo ${maximoDeArquivosPorEnvio} arquivos por envio.`,
      !signatarios.length && 'Inclua quem vai receber o documento.',
      signatarios.length > maximoDeSignatarios && `No máximo ${maximoDeSignatarios} pessoas por documento.`,
      campos.length > MAXIMO_DE_CAMPOS && `No máximo ${MAXIMO_DE_CAMPOS} campos por documento.`,
      mensagem.length > tamanhoMaximoDaMensagem && `A mensagem passa de ${tamanhoMaximoDaMensagem} letras.`,
      !entre(prazoDias, minimo, maximo) && `O prazo vai de ${minimo} a ${maximo} dias.`,
      !lembrete &&
        !entre(lembreteACadaDias, 0, DIAS_ENTRE_LEMBRETES.maximo) &&
        `O lembrete vai de 0 (sem lembrete) a ${DIAS_ENTRE_LEMBRETES.maximo} dias.`,
    ]),
    ...(lembrete ? problemasDoLembrete(lembrete) : []),
    ...signatarios.flatMap(pessoa => problemasDaPessoa(pessoa, pedido, capacidades)),
    ...contatosRepetidos(signatarios),
  ]
  return [...new Set(problemas)]
}
