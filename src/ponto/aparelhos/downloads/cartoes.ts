/*
 * Holds the catalogue of downloads as plain data and formats the line with size and date. The page
 * filters the entries by grupo and libera, then picks the link from whichever of apk, baixar or
 * url is filled in. In the size line, an absent or zero value drops its part together with the
 * separator: 12897485 bytes without a date gives just "12.3 MB", and nothing at all gives an empty
 * text, which the card does not draw.
 */
import { diaBr } from '@/data/calendario/textos'

export interface CartaoDeDownload {
  /**
   * Serves as section heading and as filter value, so it must be spelled the same in each card of
   * a group.
   */
  grupo: string
  /** A tela que a pessoa tem de abrir para ver o cartão. */
  libera?: string
  titulo: string
  descricao: string
  icone: 'tablet' | 'celular' | 'computador' | 'parear'
  /**
   * The file name, also used to find the size in the apps manifest.
   */
  apk?: string
  /** O programa do escritório, que tem o seu próprio manifesto. */
  baixar?: true
  /** Um caminho deste site. */
  url?: string
  /**
   * Without it the button reads "Baixar", so a card that only opens a page should set it.
   */
  rotuloBotao?: string
}

export const CARTOES_DE_DOWNLOAD: readonly CartaoDeDownload[] = [
  {
    grupo: 'Ponto e campo',
    libera: 'dispositivos',
    titulo: 'Relógio de Ponto (tablet)',
    descricao: 'O quiosque facial que fica no posto — instale e pareie em Dispositivos de Ponto.',
    icone: 'tablet',
    apk: 'tarvo-relogio.apk',
  },
  {
    grupo: 'Ponto e campo',
    libera: 'campo',
    titulo: 'App de Campo (celular)',
    descricao: 'Rondas, rotas, checklists, mensagens e ponto pelo celular do colaborador.',
    icone: 'celular',
    apk: 'tarvo-campo.apk',
  },
  {
    grupo: 'Escritório',
    libera: 'whatsapp-qr',
    titulo: 'Conector do WhatsApp (computador)',
    descricao:
      'O programa do Windows que liga o WhatsApp do escritório ao sistema. Depois de instalar, o passo a passo continua em WhatsApp do escritório → Conexão.',
    icone: 'computador',
    baixar: true,
  },
  {
    grupo: 'Eventos',
    libera: 'eventos',
    titulo: 'Tarvo Control Eventos (tablet da porta)',
    descricao:
      'Instale no tablet e pareie com o aparelho criado em Aparelhos de Check-in — ele liga direto no check-in facial do evento e fixa a tela.',
    icone: 'tablet',
    apk: 'tarvo-eventos.apk',
  },
  {
    grupo: 'Eventos',
    libera: 'eventos',
    titulo: 'Tarvo Control Eventos Campo (coordenação)',
    descricao:
      'O celular de quem coordena a noite: escala com quem chegou, livro de ocorrências e refazer o rosto de quem o check-in não reconhece. Nunca mostra valores.',
    icone: 'celular',
    apk: 'tarvo-eventos-campo.apk',
  },
  {
    grupo: 'Aparelhos',
    titulo: 'Parear um aparelho',
    descricao:
      'A tela onde o tablet digita o ID e o código para virar relógio ou quiosque de eventos. Não instala nada.',
    icone: 'parear',
    url: '/parear',
    rotuloBotao: 'Abrir',
  },
]

/** "12.3 MB · atualizado em 03/02/2026" */
export const linhaDoTamanho = (bytes: number | undefined, geradoEm: string | undefined): string =>
  [bytes && `${(bytes / 1_048_576).toFixed(1)} MB`, geradoEm && `atualizado em ${diaBr(geradoEm)}`]
    .filter(Boolean)
    .join(' · ')
