import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { horaComSegundos } from '@/data/calendario/textos'
import { baixar } from '@/data/pdf/entrega'
import { soDigitos } from '@/data/texto/basico'

export interface ArquivoDaOperadora {
  conteudo: string
  nomeArquivo: string
  codificacao: 'iso-8859-1' | 'utf-8'
  bom: boolean
}

const INTERROGACAO = 0x3f

/** Em ISO-8859-1 cada caractere é um byte, também o que não existe lá: as colunas não saem do lugar. */
export const bytesDoArquivo = ({ conteudo, codificacao, bom }: Omit<ArquivoDaOperadora, 'nomeArquivo'>): Uint8Array =>
  codificacao === 'utf-8'
    ? new TextEncoder().encode(bom ? `\uFEFF${conteudo}` : conteudo)
    : Uint8Array.from({ length: conteudo.length }, (_, i) =>
        conteudo.charCodeAt(i) > 0xff ? INTERROGACAO : conteudo.charCodeAt(i),
      )

export const baixarArquivo = (arquivo: ArquivoDaOperadora): void =>
  baixar(bytesDoArquivo(arquivo), arquivo.nomeArquivo, `text/plain;charset=${arquivo.codificacao}`)

/** A hora vem em seis algarismos, como os arquivos a pedem. */
export const diaEHoraLocal = (instante: Date | string | number): { dia: Dia; hora: string } => ({
  dia: diaNoFuso(instante),
  hora: soDigitos(horaComSegundos(instante)),
})
