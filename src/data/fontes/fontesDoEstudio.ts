/** Uma fonte servida com o sistema, que só quem a usa baixa. */
export interface FonteServida {
  familia: string
  /** A pilha de quem não a baixou. */
  reserva: string
  /** Do mais fino ao mais grosso: o arquivo é variável. */
  pesos: string
  arquivo: string
  /** De onde o arquivo sai quando o site é montado. */
  pacote: string
}

export interface FonteDoEstudio extends FonteServida {
  id: string
  nome: string
}

const SEM_SERIFA = 'system-ui,sans-serif'
const COM_SERIFA = 'Georgia,serif'

const doEstudio = (id: string, nome: string, pesos: string, reserva = SEM_SERIFA): FonteDoEstudio => ({
  id,
  nome,
  familia: nome,
  reserva,
  pesos,
  arquivo: `/fonts/estudio/${id}.woff2`,
  pacote: nome.toLowerCase().replaceAll(' ', '-'),
})

const INTER: FonteDoEstudio = { ...doEstudio('inter', 'Inter', '100 900'), arquivo: '/fonts/inter.woff2' }

export const fontesDoEstudio: readonly FonteDoEstudio[] = [
  INTER,
  doEstudio('manrope', 'Manrope', '200 800'),
  doEstudio('jakarta', 'Plus Jakarta Sans', '200 800'),
  doEstudio('ibmplex', 'IBM Plex Sans', '100 700'),
  doEstudio('sora', 'Sora', '100 800'),
  doEstudio('dmsans', 'DM Sans', '100 1000'),
  doEstudio('archivo', 'Archivo', '100 900'),
  doEstudio('libre', 'Libre Franklin', '100 900'),
  doEstudio('fraunces', 'Fraunces', '100 900', COM_SERIFA),
  doEstudio('newsreader', 'Newsreader', '200 800', COM_SERIFA),
  doEstudio('sourceserif', 'Source Serif 4', '200 900', COM_SERIFA),
  doEstudio('lora', 'Lora', '400 700', COM_SERIFA),
]

/** A letra de quem assina digitando o nome. */
export const FONTE_DA_ASSINATURA: FonteServida = {
  familia: 'Dancing Script',
  reserva: "'Segoe Script','Snell Roundhand',cursive",
  pesos: '400 700',
  arquivo: '/fonts/assinatura.woff2',
  pacote: 'dancing-script',
}

export const ehFonteDoEstudio = (id: unknown): id is string => fontesDoEstudio.some(fonte => fonte.id === id)

const fonteDoEstudio = (id: string): FonteDoEstudio => fontesDoEstudio.find(fonte => fonte.id === id) ?? INTER

export const familiaComReserva = ({ familia, reserva }: FonteServida): string => `'${familia}',${reserva}`

export const pilhaDaFonte = (id: string): string => familiaComReserva(fonteDoEstudio(id))

export const regraDaFonte = ({ familia, pesos, arquivo }: FonteServida): string =>
  `@font-face{font-family:'${familia}';font-style:normal;font-display:swap;font-weight:${pesos};src:url("${arquivo}") format("woff2")}`

export const regrasDasFontes = (ids: readonly string[]): string =>
  [...new Set(ids.map(fonteDoEstudio))].map(regraDaFonte).join('')

/** O endereço de cada fonte e da licença dela → onde o arquivo está em node_modules. */
export const ARQUIVOS_DAS_FONTES: Readonly<Record<string, string>> = Object.fromEntries(
  [...fontesDoEstudio, FONTE_DA_ASSINATURA].flatMap(({ arquivo, pacote }) => {
    const pasta = `@fontsource-variable/${pacote}`
    const licenca = `/fonts/estudio/licencas/${pacote}.txt`
    return [
      [arquivo, `${pasta}/files/${pacote}-latin-wght-normal.woff2`],
      [licenca, `${pasta}/LICENSE`],
    ]
  }),
)
