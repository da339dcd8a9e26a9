/*
 * Reads back the draft that a duplicated document left as JSON and rebuilds it in the shape of
 * RascunhoDoEnvelope. A missing list or a file without a usable path stops the reading with an
 * erro, while an unknown role or mode falls back to a default and an unknown code channel is
 * dropped. Files and people are read first, because a field is kept only if it points to one of
 * each.
 */
import { comoLista, ehMapa } from '@nuvem/comum/valores'
import { comoTexto } from '@/data/texto/basico'
import type {
  CampoDeAssinatura,
  CanalDoCodigo,
  FatorDeConfirmacao,
  PapelDoSignatario,
  PedidoDeEnvelope,
  PessoaDoEnvio,
} from '../tipos'
import { CANAIS_DO_CODIGO, DIAS_ENTRE_LEMBRETES, maximoDeSignatarios, PRAZO_EM_DIAS } from './constantes'
import { lembreteNormalizado } from './lembrete'
import type { RascunhoDoEnvelope } from './pedido'

type ArquivoCopiado = RascunhoDoEnvelope['arquivos'][number]

export type RascunhoCopiado =
  | { erro: string }
  | {
      estado: Omit<RascunhoDoEnvelope, 'arquivos' | 'pessoas' | 'campos'>
      arquivos: ArquivoCopiado[]
      pessoas: PessoaDoEnvio[]
      campos: CampoDeAssinatura[]
    }

/** Guardado no navegador: pode vir de uma versão antiga do sistema, ou pela metade. */
type Guardado = Record<string, unknown>

const objetos = (valor: unknown): Guardado[] => comoLista(valor).filter(ehMapa)

/**
 * Takes the last part of the path as the id: "rascunhos/u/d1.pdf" gives d1, and a path that does
 * not end in .pdf gives no match.
 */
const ID_NO_CAMINHO = /(?:^|\/)([\w-]{1,64})\.pdf$/

function lerArquivo({ rascunhoCaminho, nome }: Guardado): ArquivoCopiado | null {
  const id = ID_NO_CAMINHO.exec(comoTexto(rascunhoCaminho))?.[1]
  return id ? { id, nome: comoTexto(nome) || 'documento.pdf', caminho: comoTexto(rascunhoCaminho) } : null
}

const PAPEIS: readonly PapelDoSignatario[] = ['assinar', 'aprovar', 'observador']

function lerPessoa(guardada: Guardado): PessoaDoEnvio {
  const { papel, ordem, canais, fatores, canalDoLink, metodos } = guardada
  const usuarioId = comoTexto(guardada.usuarioId)
  // usuarioId wins: with both ids stored, the person comes back as "empresa" and funcionarioId
  // ends up null.
  const funcionarioId = usuarioId ? '' : comoTexto(guardada.funcionarioId)
  // The panel is kept only for someone with a usuarioId; a person stored with it but without that
  // id goes to "link".
  const linkServe = canalDoLink === 'email' || canalDoLink === 'whatsapp' || (canalDoLink === 'painel' && usuarioId)
  const [anexoPedido, contatoId] = [comoTexto(guardada.anexoPedido), comoTexto(guardada.contatoId)]
  return {
    id: comoTexto(guardada.id),
    origem: usuarioId ? 'empresa' : funcionarioId ? 'ficha' : 'fora',
    funcionarioId: funcionarioId || null,
    nome: comoTexto(guardada.nome),
    cpf: comoTexto(guardada.cpf),
    email: comoTexto(guardada.email),
    celular: comoTexto(guardada.celular),
    papel: PAPEIS.find(conhecido => conhecido === papel) ?? 'assinar',
    ordem: Number.isInteger(ordem) ? (ordem as number) : 1,
    canais: CANAIS_DO_CODIGO.filter(canal => Array.isArray(canais) && canais.includes(canal)) as CanalDoCodigo[],
    fatores: (Array.isArray(fatores) ? [...fatores] : []) as FatorDeConfirmacao[],
    canalDoLink: linkServe ? (canalDoLink as PessoaDoEnvio['canalDoLink']) : 'link',
    rubricarTodas: guardada.rubricarTodas === true,
    desligado: false,
    ...(anexoPedido && { anexoPedido }),
    ...(contatoId && { contatoId }),
    ...(usuarioId && {
      usuarioId,
      setorId: comoTexto(guardada.setorId) || null,
      cargo: comoTexto(guardada.cargo) || null,
    }),
    ...(Array.isArray(metodos) && { metodos: metodos as PessoaDoEnvio['metodos'] }),
  }
}

/**
 * Zero fares differently in the two periods: prazoDias 0 turns into 15, while lembreteACadaDias 0
 * is an integer and stays 0.
 */
function lerOpcoes(guardado: Guardado): Omit<RascunhoDoEnvelope, 'arquivos' | 'pessoas' | 'campos'> {
  const { modo, ordem, lembreteACadaDias, tipoDocumento, etiquetas } = guardado
  // Settled first because tipoDocumento depends on it: "contrato" survives only in the mode
  // "assinatura".
  const modoLido = modo === 'ciencia' || modo === 'espelho' ? modo : 'assinatura'
  const lembrete = lembreteNormalizado(guardado.lembrete)
  return {
    titulo: comoTexto(guardado.titulo),
    pasta: comoTexto(guardado.pasta),
    mensagem: comoTexto(guardado.mensagem),
    modo: modoLido,
    ordem: ordem === 'sequencial' ? ordem : 'paralela',
    prazoDias: Number(guardado.prazoDias) || PRAZO_EM_DIAS.padrao,
    lembreteACadaDias: Number.isInteger(lembreteACadaDias)
      ? (lembreteACadaDias as number)
      : DIAS_ENTRE_LEMBRETES.padrao,
    ...(lembrete && { lembrete }),
    tipoDocumento: modoLido === 'assinatura' && tipoDocumento === 'contrato' ? tipoDocumento : null,
    etiquetas: (Array.isArray(etiquetas) ? etiquetas : []).filter(id => typeof id === 'string'),
  }
}

/** Sob esta chave "Duplicar" deixa a cópia, em JSON, na sessão do navegador. */
export const CHAVE_DO_RASCUNHO_COPIADO = 'tarvo.assinaturas.rascunhoCopiado'

/** O que a ação "duplicar" devolve. */
export type RascunhoDuplicado = Omit<PedidoDeEnvelope, 'origem'>

/**
 * Null means that nothing was stored, which is not a failure; a stored text that cannot be used
 * comes back as an erro to show.
 */
export function lerRascunhoCopiado(json: string | null | undefined): RascunhoCopiado | null {
  if (!json) return null
  let guardado: Guardado | null
  try {
    guardado = JSON.parse(json)
  } catch (erro) {
    return { erro: `O rascunho copiado não pôde ser lido (${(erro as Error).message}).` }
  }
  // The text "null" is valid JSON, so guardado can be null here without the catch having run.
  if (!guardado || !Array.isArray(guardado.documentos) || !Array.isArray(guardado.signatarios))
    return { erro: 'O rascunho copiado veio incompleto — abra o documento e use "Duplicar" de novo.' }
  const lidos = objetos(guardado.documentos).map(lerArquivo)
  const arquivos = lidos.filter(arquivo => arquivo !== null)
  // Compares with the raw list, so an entry that is not even an object counts as a lost file too.
  // An empty list passes and gives no files.
  if (arquivos.length < guardado.documentos.length)
    return { erro: 'Um dos arquivos do rascunho copiado não tem caminho válido — use "Duplicar" de novo.' }
  // The cut comes before the ids are gathered, so the fields of a 21st person go away with that
  // person.
  const pessoas = objetos(guardado.signatarios).slice(0, maximoDeSignatarios).map(lerPessoa)
  const [dosArquivos, dasPessoas] = [arquivos, pessoas].map(lista => new Set<unknown>(lista.map(({ id }) => id)))
  const campos = objetos(guardado.campos).filter(
    campo => dasPessoas!.has(campo.signatarioId) && dosArquivos!.has(campo.documentoId),
  )
  return { estado: lerOpcoes(guardado), arquivos, pessoas, campos: campos as unknown as CampoDeAssinatura[] }
}
