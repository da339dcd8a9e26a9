/*
 * Turns an uploaded picture or a saved signature into layout elements and hands them to the caller
 * through inserir or trocar. Both paths prepare the image first, weigh it against the budget for
 * the whole drawing, and only then change anything, so a refused image leaves the drawing as it
 * was and the person gets a toast.
 */
import {
  type DesenhoDoLayout,
  type ElementoDoLayout,
  type ImagemDoLayout,
  ORCAMENTO_DE_IMAGENS,
} from '@/data/papel/desenho'
import { useToast } from '@/data/ui/avisos/toasts'
import { pesoDasImagens } from '../copiaDeTrabalho'
import type { QualFaixa } from './FaixaDesenhada'
import { comprimirImagemDoLayout, type ImagemComprimida, razaoDaImagem, recolorirRubrica } from './imagens'
import {
  type AssinaturaSalva,
  colocarNoMeio,
  imagemNova,
  meioEscuro,
  parDaAssinatura,
  tintaSobre,
  trocarImagem,
} from './novosElementos'

const DEMAIS =
  'Este layout já tem imagem demais — tire uma antes de pôr outra (o papel ficaria pesado para abrir no celular).'

interface Pedido {
  desenho: DesenhoDoLayout
  qual: QualFaixa
  corDaMarca: string
  inserir: (novos: ElementoDoLayout[]) => void
  trocar: (novo: ImagemDoLayout) => void
}

/** As imagens que a pessoa põe na faixa: cada uma só entra se couber no peso do papel. */
export function useImagensDaFaixa({ desenho, qual, corDaMarca, inserir, trocar }: Pedido) {
  const notify = useToast()
  const faixa = desenho[qual]!
  // Weight is the length of the src string, not the size of the decoded picture; a total exactly
  // equal to the budget still fits.
  const cabe = ({ src }: ImagemComprimida, noLugarDe?: string) =>
    pesoDasImagens(desenho, noLugarDe) + src.length <= ORCAMENTO_DE_IMAGENS

  async function enviar(arquivo: File, noLugarDe?: ImagemDoLayout) {
    try {
      const imagem = await comprimirImagemDoLayout(arquivo)
      // Thrown rather than notified here, so being over budget and a failed compression share the
      // single toast in the catch.
      if (!cabe(imagem, noLugarDe?.id)) throw new Error(DEMAIS)
      if (noLugarDe) trocar(trocarImagem(noLugarDe, imagem))
      else inserir([colocarNoMeio(imagemNova(imagem, arquivo.name, faixa.altura), faixa.altura)])
    } catch (erro) {
      notify((erro as Error).message, 'error')
    }
  }

  async function assinar(assinatura: AssinaturaSalva) {
    // Decided before recolouring because the ink depends on it; the same flag then goes to
    // parDaAssinatura, so picture and text agree.
    const escuro = meioEscuro(faixa, corDaMarca)
    const { rubricaDataUrl } = assinatura
    const razao = await razaoDaImagem(rubricaDataUrl)
    const imagem = { razao, src: await recolorirRubrica(rubricaDataUrl, tintaSobre(escuro)) }
    if (cabe(imagem)) inserir(parDaAssinatura(assinatura, imagem, faixa.altura, escuro))
    else notify(DEMAIS, 'error')
  }

  return { enviar, assinar }
}
