import { BancoDoAparelho } from '@nuvem/cliente/bancoDoAparelho'
import type { DBSchema } from 'idb'
import { agoraEmMs } from '@/data/calendario/fuso'
import { copiaLocalDaFoto, descartarDaFila as descartarFotos } from '@/data/fotos/filaDeFotos'
import { pedirParaFicar } from '@/data/offline/pedirParaFicar'
import { type DonoNoAparelho, quemEstaAqui } from '@/data/offline/quemEstaAqui'
import { segurarOFecho } from '@/data/trabalho/trabalhoEmAndamento'
import { comHorasCertas } from '@/shell/aparelho/horaDoRelogio'
import type { DocumentoParaGravar } from '../tiposDoMaterial'
import { chamarAlmoxarifado, ehFaltaDeRede, falhouNoServidor, semPermissao } from './chamarAlmoxarifado'

/** Um documento feito sem sinal, que espera neste aparelho. */
export interface DocumentoNaFilaDoAlmox extends DonoNoAparelho {
  chave: string
  documento: DocumentoParaGravar
  rotulo: string
  guardadoEm: number
  tentativas: number
  /** A frase do servidor, quando ele recusou; nula enquanto espera. */
  recusa: string | null
}

interface Esquema extends DBSchema {
  fila: { key: string; value: DocumentoNaFilaDoAlmox }
}

const banco = new BancoDoAparelho<Esquema>(
  'tarvo-almox-fila',
  novo => void novo.createObjectStore('fila', { keyPath: 'chave' }),
)
/** O que o aparelho não quis guardar vive só até a página fechar, e por isso a segura. */
const naMemoria = new Map<string, DocumentoNaFilaDoAlmox>()
let soltarAPagina: (() => void) | undefined

function guardarNaMemoria(entrada: DocumentoNaFilaDoAlmox): void {
  naMemoria.set(entrada.chave, entrada)
  soltarAPagina ??= segurarOFecho()
}

function tirarDaMemoria(chave: string): void {
  naMemoria.delete(chave)
  if (naMemoria.size) return
  soltarAPagina?.()
  soltarAPagina = undefined
}

const ouvintes = new Set<() => void>()

/** Avisa a cada documento que entra, muda ou sai da fila; responde como parar. */
export function aoMudarAFila(ouvir: () => void): () => void {
  ouvintes.add(ouvir)
  return () => void ouvintes.delete(ouvir)
}

const avisarMudanca = () => {
  for (const ouvir of ouvintes) ouvir()
}

async function guardar(entrada: DocumentoNaFilaDoAlmox): Promise<void> {
  try {
    await banco.guardar('fila', [entrada])
    tirarDaMemoria(entrada.chave)
  } catch (erro) {
    console.warn('[almox-fila] o aparelho não guardou', (erro as Error).message)
    guardarNaMemoria(entrada)
  }
  avisarMudanca()
}

/** Anota o que houve, a não ser que alguém tenha descartado o documento durante o envio. */
async function anotar(entrada: DocumentoNaFilaDoAlmox, recusa: string | null): Promise<void> {
  const ainda = (await entradas()).some(({ chave }) => chave === entrada.chave)
  if (ainda) await guardar({ ...entrada, tentativas: entrada.tentativas + 1, recusa })
}

function ehDeQuemEstaAqui({ ambiente, uid }: DonoNoAparelho): boolean {
  const aqui = quemEstaAqui()
  return ambiente === aqui.ambiente && uid === aqui.uid
}

async function entradasDeTodos(): Promise<DocumentoNaFilaDoAlmox[]> {
  const noDisco = await banco.usar(db => db.getAll('fila')).catch(() => [])
  return [...noDisco.filter(({ chave }) => !naMemoria.has(chave)), ...naMemoria.values()].sort(
    (a, b) => a.guardadoEm - b.guardadoEm,
  )
}

const entradas = async () => (await entradasDeTodos()).filter(ehDeQuemEstaAqui)

const emBase36 = (numero: number) => numero.toString(36)

export const novaChaveDoDocumento = (): string => `cel_${emBase36(Date.now())}_${emBase36(Math.random()).slice(2, 12)}`

/**
 * Guarda no aparelho o documento que o sinal não deixou sair; devolve a chave dele. `dono` é quem o fez: a sessão pode ter
 * acabado durante o envio, e o documento espera que a mesma pessoa entre de novo.
 */
export async function guardarDocumentoNaFila(
  documento: DocumentoParaGravar,
  rotulo: string,
  dono = quemEstaAqui(),
): Promise<string> {
  const chave = documento.chaveIdempotencia || novaChaveDoDocumento()
  const guardadoEm = agoraEmMs()
  pedirParaFicar()
  await guardar({
    chave,
    // O material mudou de mãos agora, e não quando o sinal voltar.
    documento: { quando: new Date(guardadoEm).toISOString(), ...documento, chaveIdempotencia: chave },
    rotulo,
    guardadoEm,
    tentativas: 0,
    recusa: null,
    ...dono,
  })
  return chave
}

/** Os de quem está aqui, neste ambiente; os mais antigos primeiro. */
export async function documentosEsperando(): Promise<{
  esperando: DocumentoNaFilaDoAlmox[]
  recusados: DocumentoNaFilaDoAlmox[]
}> {
  const todas = await entradas()
  return {
    esperando: todas.filter(({ recusa }) => recusa === null),
    recusados: todas.filter(({ recusa }) => recusa !== null),
  }
}

export async function descartarDaFila(chave: string): Promise<void> {
  tirarDaMemoria(chave)
  await banco.gravar(['fila'], tx => [tx.objectStore('fila').delete(chave)]).catch(() => {})
  avisarMudanca()
}

/** O recusado volta a esperar: o que o recusava pode já ter mudado. */
export async function tentarDeNovo(entrada: DocumentoNaFilaDoAlmox): Promise<void> {
  await guardar({ ...entrada, recusa: null })
}

/**
 * O almoxarifado fica com o documento inteiro, e o aparelho o larga. A foto de quem recebeu espera noutra fila, a de quem a
 * tirou, que pode já não voltar a entrar aqui: vai com ele.
 */
async function deixarPorLancar({ chave, documento, uid, ambiente }: DocumentoNaFilaDoAlmox): Promise<void> {
  const caminho = documento.fotoComprovacao?.caminho
  const foto = caminho && (await copiaLocalDaFoto(caminho, { ambiente, uid }))
  await chamarAlmoxarifado({
    acao: 'porLancarGuardar',
    documento: comHorasCertas(documento),
    feitoPorUid: uid,
    ...(foto && { foto }),
  })
  if (foto) await descartarFotos([caminho])
  await descartarDaFila(chave)
}

const UM_DIA_MS = 86_400_000
/** Os que o servidor não quis de quem está aqui: ficam à espera de outra pessoa, e não se mandam a cada minuto. */
const naoQuis = new Set<string>()

/** O acesso de quem os fez pode ter acabado: ao fim de um dia, manda-os quem usa agora o aparelho. */
async function mandarOsDosOutros(): Promise<void> {
  const { ambiente, uid } = quemEstaAqui()
  if (!uid) return
  const deixados = (await entradasDeTodos()).filter(
    deles =>
      deles.ambiente === ambiente &&
      deles.uid !== uid &&
      agoraEmMs() - deles.guardadoEm > UM_DIA_MS &&
      !naoQuis.has(`${uid}|${deles.chave}`),
  )
  for (const deixado of deixados)
    try {
      // Quem entrou entretanto pode ser de outra empresa: o documento iria parar nela.
      if (!ehDeQuemEstaAqui({ ambiente, uid })) return
      await deixarPorLancar(deixado)
    } catch (erro) {
      if (ehFaltaDeRede(erro)) return
      naoQuis.add(`${uid}|${deixado.chave}`)
    }
}

/** Os seguintes podem precisar do material deste: só passam à frente quando ele já falhou estas vezes. */
const TENTATIVAS_ANTES_DE_PASSAR = 5

/** Falso quando quem o fez já não o pode gravar, e ele ficou por lançar. */
async function gravarOuDeixar(entrada: DocumentoNaFilaDoAlmox): Promise<boolean> {
  try {
    await chamarAlmoxarifado({ acao: 'documento', documento: comHorasCertas(entrada.documento) })
    return true
  } catch (erro) {
    if (!semPermissao(erro) || !ehDeQuemEstaAqui(entrada)) throw erro
    await deixarPorLancar(entrada)
    return false
  }
}

async function enviarUmAUm(aoDeixar: (rotulo: string) => void): Promise<number> {
  let aceitos = 0
  for (const entrada of (await documentosEsperando()).esperando) {
    // Outra pessoa pode ter entrado neste aparelho durante o envio.
    if (!ehDeQuemEstaAqui(entrada)) break
    try {
      if (!(await gravarOuDeixar(entrada))) {
        aoDeixar(entrada.rotulo)
        continue
      }
    } catch (erro) {
      if (ehFaltaDeRede(erro)) {
        await anotar(entrada, null)
        if (falhouNoServidor(erro) && entrada.tentativas >= TENTATIVAS_ANTES_DE_PASSAR) continue
        break
      }
      await anotar(entrada, (erro as Error).message || 'o servidor recusou sem dizer o motivo')
      continue
    }
    await descartarDaFila(entrada.chave)
    aceitos++
  }
  return aceitos
}

let enviando = false

/**
 * Manda os que esperam, um a um, do mais antigo ao mais novo; responde quantos o servidor aceitou. `aoDeixar` ouve o que só
 * outra pessoa pode lançar.
 */
export async function enviarDocumentosPendentes(aoDeixar: (rotulo: string) => void = () => {}): Promise<number> {
  if (enviando) return 0
  enviando = true
  try {
    const aceitos = await enviarUmAUm(aoDeixar)
    await mandarOsDosOutros()
    return aceitos
  } finally {
    enviando = false
  }
}
