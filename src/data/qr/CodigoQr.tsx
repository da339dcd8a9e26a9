/*
 * Shows a text as a QR image, redrawn only when `texto` changes, not when the size does.
 */
import { useMemo } from 'react'
import { imagemDoQr } from './desenhoDoQr'

export function CodigoQr({ texto, rotulo, tamanho = 192 }: { texto: string; rotulo: string; tamanho?: number }) {
  const imagem = useMemo(() => imagemDoQr(texto), [texto])
  return <img src={imagem} alt={rotulo} width={tamanho} height={tamanho} />
}
