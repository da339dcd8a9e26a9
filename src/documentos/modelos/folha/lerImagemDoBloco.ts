import { limitesDoModelo } from '../modelo'

export const IMAGENS_ACEITAS = 'image/png,image/jpeg,image/webp'

export function lerImagemDoBloco(
  arquivo: File | undefined,
  aoLer: (dataUrl: string) => void,
  avisar: (frase: string) => void,
): void {
  if (!arquivo) return
  if (!IMAGENS_ACEITAS.split(',').includes(arquivo.type)) {
    avisar('Envie uma imagem PNG, JPG ou WebP.')
    return
  }
  const leitor = new FileReader()
  leitor.onload = () => {
    const dataUrl = String(leitor.result)
    if (dataUrl.length > limitesDoModelo.imagem) avisar('A imagem passa de 260 KB. Diminua e envie de novo.')
    else aoLer(dataUrl)
  }
  leitor.onerror = () => avisar('Não consegui ler esta imagem.')
  leitor.readAsDataURL(arquivo)
}
