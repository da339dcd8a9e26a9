interface Detector {
  detect: (imagem: CanvasImageSource) => Promise<{ rawValue: string }[]>
}

declare global {
  /** O leitor de códigos do próprio aparelho; muitos navegadores não o têm. */
  var BarcodeDetector:
    | { new (opcoes: { formats: string[] }): Detector; getSupportedFormats: () => Promise<string[] | null> }
    | undefined
}

const FORMATOS = ['qr_code', 'code_128', 'ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_39', 'itf']
/** É mais lento que o leitor de QR: olha um quadro em quatro. */
const UM_QUADRO_EM = 4

async function criarDetector(): Promise<Detector | null> {
  const Fabrica = globalThis.BarcodeDetector
  if (!Fabrica) return null
  const conhecidos = (await Fabrica.getSupportedFormats().catch(() => null)) ?? FORMATOS
  const formats = FORMATOS.filter(formato => conhecidos.includes(formato))
  return formats.length ? new Fabrica({ formats }) : null
}

/** Para uma vez da câmera ligada: um detector que falha não é mais usado até ela ser ligada de novo. */
export function novoLeitorDeBarras(): (imagem: HTMLCanvasElement) => Promise<string | null> {
  let detector: Detector | null = null
  let quadros = 0
  criarDetector().then(
    criado => {
      detector = criado
    },
    erro => console.debug('[leitor] sem leitor de barras', erro),
  )
  return async imagem => {
    if (++quadros % UM_QUADRO_EM || !detector) return null
    try {
      return (await detector.detect(imagem))[0]?.rawValue || null
    } catch (erro) {
      console.debug('[leitor] barras', erro)
      detector = null
      return null
    }
  }
}
