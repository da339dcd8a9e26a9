/*
 * Sends an automatic letter in the wording the company chose. Layout, settings and saved models
 * are read together, the model in use is picked, its placeholders are filled, and the result goes
 * to enviarAviso with the rest of the request.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { comPadroes } from '@/shell/identidade/identidade'
import type { TipoDeEmailDoEvento } from '../../textos/modelosDeEmail'
import { preencherTexto } from '../../textos/preencherTexto'
import type { EventosConfig } from '../../tipos'
import { type BibliotecasDosEventos, emailEmUso } from '../bibliotecas'

/** Uma carta que sai sozinha, com o texto que a empresa escolheu para ela. */
export async function mandarCartaDoModelo(
  meios: Meios,
  tipo: TipoDeEmailDoEvento,
  variaveis: Readonly<Record<string, unknown>>,
  pedido: Omit<PedidoDeAviso, 'carta'>,
): Promise<void> {
  const config = `orgs/${pedido.ambiente}/config` as const
  const [layout, ajustes, bibliotecas] = await Promise.all([
    meios.banco.ler(`${config}/layout`),
    meios.banco.ler<EventosConfig>(`${config}/eventos`),
    meios.banco.ler<BibliotecasDosEventos>(`${config}/eventos_modelos`),
  ])
  const { assunto, corpo, despedida } = emailEmUso(bibliotecas, tipo)
  // The caller's variables are spread last, so an empresa among them replaces the display name.
  const preencher = (texto: string) => preencherTexto(texto, { empresa: comPadroes(layout).nomeExibicao, ...variaveis })
  // Filling comes before the filter, so a part that ends up empty leaves no stray blank lines.
  const texto = [corpo, despedida].map(preencher).filter(Boolean).join('\n\n')
  await enviarAviso(meios, {
    ...pedido,
    empresaId: ajustes?.empresaEmissoraId,
    carta: { assunto: preencher(assunto), texto },
  })
}
