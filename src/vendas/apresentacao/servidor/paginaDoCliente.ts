import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ajustes } from '@nuvem/servidor/ajustes'
import { embutirFontes } from '@/data/fontes/embutirFontes'
import { ARQUIVOS_DAS_FONTES } from '@/data/fontes/fontesDoEstudio'
import { layoutsPorId } from '../../layouts/catalogo'
import { montarPaginaDoDeck } from '../exportar'
import { juntarImagensRepetidas, SCRIPT_DAS_IMAGENS } from '../juntarImagens'
import type { ContextoDoDeck } from '../tipos'

const resumo = (script: string): string => `'sha256-${createHash('sha256').update(script).digest('base64')}'`

/** Só rodam os scripts que o sistema escreveu, e a página não alcança a conta nem os dados de quem estiver logado. */
const politicaDe = (scripts: readonly string[]): string =>
  [
    "default-src 'none'",
    `script-src ${scripts.map(resumo).join(' ')}`,
    "style-src 'unsafe-inline'",
    'img-src data:',
    'font-src data:',
    "frame-ancestors 'self'",
    'sandbox allow-scripts allow-modals',
  ].join('; ')

/** A fonte servida com a página construída; no desenvolvimento, a do pacote. */
const lerFonteDoDisco =
  (pagina: string | undefined) =>
  async (endereco: string): Promise<string> => {
    const arquivo = pagina ? join(pagina, endereco) : join('node_modules', ARQUIVOS_DAS_FONTES[endereco] ?? '')
    return `data:font/woff2;base64,${await readFile(arquivo, 'base64')}`
  }

/** A apresentação que o cliente lê pelo link, dentro da página da proposta ou sozinha. */
export async function paginaDoCliente(
  contexto: ContextoDoDeck,
  titulo: string,
  { pagina }: Pick<Ajustes, 'pagina'>,
): Promise<Response> {
  const { html, scripts } = montarPaginaDoDeck(contexto, layoutsPorId, { titulo, presenter: true, publico: true })
  return new Response(await embutirFontes(juntarImagensRepetidas(html), lerFonteDoDisco(pagina)), {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy': politicaDe([SCRIPT_DAS_IMAGENS, ...scripts]),
      'cache-control': 'no-store',
      'x-robots-tag': 'noindex, nofollow',
    },
  })
}
