/*
 * Creates the user's free blocks, fills in signatures, and keeps images small enough to travel
 * inside the paper. The limits work on two levels: imagemDoBloco holds one picture to its own
 * maximum, and cabemNoPapel holds the blocks together to a shared budget. A picture that passes
 * the first can still be refused by the second.
 */
import { comprimirFoto, lerComoDataUrl } from '@/data/aparelho/fotos'
import { type BlocoLivre, ORCAMENTO_DE_IMAGENS_DO_CORPO } from '@/data/papel/corpo'
import { MAXIMO_DA_IMAGEM } from '@/data/papel/desenho'
import { ehImagemEmDados } from '@/data/papel/html'
import { type AssinaturaSalva, idNovo } from '../faixa/novosElementos'

/**
 * The order of the keys is also the order of the menu that adds blocks.
 */
export const NOMES_DOS_BLOCOS: Record<BlocoLivre['tipo'], string> = {
  texto: 'Texto',
  imagem: 'Imagem',
  assinatura: 'Assinatura',
  espaco: 'Espaço em branco',
  quebra: 'Quebra de página',
}

export function novoBlocoLivre(tipo: BlocoLivre['tipo']): BlocoLivre {
  const id = idNovo('bloco')
  switch (tipo) {
    case 'texto':
      return {
        id,
        tipo,
        texto: 'Escreva aqui. Ex.: Este relatório foi enviado a {{cliente}}.',
        estilo: 'normal',
        alinhamento: 'esquerda',
      }
    case 'imagem':
      return { id, tipo, dataUrl: '', larguraPct: 40, alinhamento: 'centro' }
    case 'assinatura':
      return { id, tipo, nome: 'Nome de quem assina', cargo: 'Cargo', rubricaDataUrl: null }
    case 'espaco':
      return { id, tipo, alturaMm: 10 }
    default:
      return { id, tipo: 'quebra' }
  }
}

/** Sem uma guardada, assina-se à mão, por cima do mesmo nome. Quem não tem cargo não fica com o de outra pessoa. */
export const comAssinatura = (
  bloco: Extract<BlocoLivre, { tipo: 'assinatura' }>,
  salva: AssinaturaSalva | undefined,
): BlocoLivre =>
  salva
    ? { ...bloco, nome: salva.nome, cargo: salva.cargo ?? '', rubricaDataUrl: salva.rubricaDataUrl }
    : { ...bloco, rubricaDataUrl: null }

const ACEITA = /^data:image\/(?:png|jpeg|webp);/

const serve = (imagem: string) => ACEITA.test(imagem) && ehImagemEmDados(imagem, MAXIMO_DA_IMAGEM)

/** A foto escolhida, pequena o bastante para ir dentro do papel. */
export async function imagemDoBloco(arquivo: File): Promise<string> {
  const lida = await lerComoDataUrl(arquivo).catch(() => {
    throw new Error('Não consegui ler o arquivo.')
  })
  // The original is kept untouched if it already serves. Otherwise both attempts start again from
  // the file, the second with lower settings, so compression losses don't pile up.
  if (serve(lida)) return lida
  const media = await comprimirFoto(arquivo, 1200, 0.8)
  if (serve(media)) return media
  const pequena = await comprimirFoto(arquivo, 900, 0.65)
  if (serve(pequena)) return pequena
  throw new Error('Imagem grande demais mesmo comprimida — use uma menor.')
}

/**
 * Counts characters of the data URL, not bytes of the file: in base64, 300,000 bytes weigh about
 * 400,000. A signature without a rubric weighs 0.
 */
const peso = (bloco: BlocoLivre): number =>
  bloco.tipo === 'imagem' ? bloco.dataUrl.length : bloco.tipo === 'assinatura' ? (bloco.rubricaDataUrl?.length ?? 0) : 0

/** O que não couber sairia do papel ao salvar: diz-se antes. */
export const cabemNoPapel = (blocos: readonly BlocoLivre[]): boolean =>
  blocos.reduce((soma, bloco) => soma + peso(bloco), 0) <= ORCAMENTO_DE_IMAGENS_DO_CORPO
