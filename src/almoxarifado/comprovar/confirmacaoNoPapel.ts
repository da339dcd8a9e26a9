import { armazenamentoDeArquivos, baixarBytesDoArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { autenticacao } from '@nuvem/cliente/contas'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerComoDataUrl } from '@/data/aparelho/fotos'
import { copiaLocalDaFoto, enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { escaparHtml } from '@/data/papel/html'
import { fotoDaAutorizacao } from '@/data/rosto/quadro'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import type { ProvaDoMomento } from '../tiposDoMaterial'
import { type AreaDaProva, caminhoDaFotoDoMomento } from './caminhoDaFoto'
import type { ResultadoDoPasso } from './decisaoDoRosto'

const semFoto = (motivo: string | undefined) => (motivo ? { fotoComprovacao: { motivo } } : {})

async function guardarProva(area: AreaDaProva, passo: ResultadoDoPasso): Promise<ProvaDoMomento> {
  const { confirmacao, foto, motivoSemFoto } = passo
  const rosto = confirmacao && { confirmacaoFacial: confirmacao }
  if (!foto) return { ...rosto, ...semFoto(motivoSemFoto) }
  const caminho = caminhoDaFotoDoMomento(lerOrgIdAtual(), area, autenticacao().usuario?.uid ?? '', crypto.randomUUID())
  await guardarFotosNaFila([{ caminho, dataUrl: foto }])
  void enviarFotosPendentes()
  return { ...rosto, fotoComprovacao: { caminho } }
}

const guardadas = new WeakMap<ResultadoDoPasso, Promise<ProvaDoMomento>>()

/**
 * Os campos que o registro leva. A foto fica na fila deste aparelho e sobe sozinha: sem sinal, a entrega e a prova dela
 * esperam juntas. Quem grava de novo depois de uma falha manda a mesma foto, e não outra cópia dela.
 */
export function registroDaConfirmacao(area: AreaDaProva, passo: ResultadoDoPasso): Promise<ProvaDoMomento> {
  const feita = guardadas.get(passo)
  if (feita) return feita
  const prova = guardarProva(area, passo)
  guardadas.set(passo, prova)
  prova.catch(() => guardadas.delete(passo))
  return prova
}

const MOTIVOS_DE_NAO_ABRIR: Readonly<Record<string, string>> = {
  'storage/unauthorized': 'Sem permissão para abrir esta foto.',
  'storage/object-not-found': 'A foto ainda não chegou: está no aparelho de quem a tirou.',
}

/** A foto como endereço de dados: nenhum endereço dela anda solto. */
export async function abrirFotoProtegida(caminho: string): Promise<string> {
  const local = await copiaLocalDaFoto(caminho)
  if (local) return local
  try {
    const bytes = await baixarBytesDoArquivo(referenciaDeArquivo(armazenamentoDeArquivos, caminho))
    return await lerComoDataUrl(new Blob([bytes], { type: 'image/jpeg' }))
  } catch (erro) {
    const frase = erro instanceof ErroDaNuvem && MOTIVOS_DE_NAO_ABRIR[erro.code]
    throw frase ? new Error(frase, { cause: erro }) : erro
  }
}

export const quadroDoVideo = (video: HTMLVideoElement): string | null => fotoDaAutorizacao(video) || null

export interface ConfirmacaoDoPapel {
  texto: string
  fotoDataUrl: string | null
  /** O que ficou guardado como prova, numa linha. */
  forma: string
}

/** O bloco de um papel que mostra quem recebeu. */
export const blocoDaConfirmacao = ({ texto, fotoDataUrl, forma }: ConfirmacaoDoPapel): string => {
  const foto = fotoDataUrl
    ? `<img src="${escaparHtml(fotoDataUrl)}" alt="Foto do momento" style="height:32mm;max-width:42mm;object-fit:cover;border-radius:4px"/>`
    : ''
  const linhas = [
    texto && `<div>${escaparHtml(texto)}</div>`,
    forma && `<div style="color:#64748b">${escaparHtml(forma)}</div>`,
  ]
  return `<div style="display:flex;gap:4mm;align-items:center;margin:3mm 0;break-inside:avoid">${foto}<div>${linhas.filter(Boolean).join('')}</div></div>`
}
