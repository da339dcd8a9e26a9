/*
 * Turns the lots chosen for printing into one HTML document plus the ids of the registrations made
 * for it. For each lot it registers the people whose badge shows a QR, collects the links that
 * come back, then joins them with the signature and photos. The document is drawn last because the
 * QR images depend on those links. The ids go back to the caller, which confirms them after
 * printing.
 */
import type { Dia } from '@/data/calendario/dias'
import { fatiar } from '@/data/empresa/fatiar'
import { registrarEmissao } from '../crachaVerificacao'
import { coresClarasDaAssinatura, tingirAssinatura } from '../desenho/assinaturasClaras'
import { documentoDeImpressao, type LoteDaImpressao } from '../desenho/documentoDeImpressao'
import { fontesDosModelos, prepararFontes } from '../desenho/fontesDosModelos'
import { qrEmSvg } from '../desenho/htmlDoCartao'
import { assinaturaDaEmpresa } from '../guardar/assinaturaDaEmpresa'
import { levaOCampo } from '../modelo/pendenciasDoModelo'
import type { CrachasConfig } from '../tipos'
import { MAXIMO_POR_REGISTRO } from './maximoPorRegistro'
import type { LoteDeEmissao } from './separarEmLotes'

interface Pedido {
  lotes: readonly LoteDeEmissao[]
  config: CrachasConfig | null
  layout: { nomeExibicao: string }
  emissaoISO: Dia
}

export interface ImpressaoMontada {
  html: string
  /** Os registros que o servidor fez, na ordem: nenhum, se nenhum modelo traz o QR. */
  loteIds: string[]
}

/** Registra os crachás que levam QR e desenha todos. O primeiro registro que falha para tudo: nada se imprime. */
export async function montarImpressao({ lotes, config, layout, emissaoISO }: Pedido): Promise<ImpressaoMontada> {
  // Fonts come before the first registration, so a failure here leaves nothing registered on the
  // server.
  await prepararFontes(fontesDosModelos(lotes.map(({ modelo }) => modelo)))
  const loteIds: string[] = []
  const prontos: LoteDaImpressao[] = []
  for (const { empresaId, empresa, modelo, pessoas } of lotes) {
    // Stays empty for a model without the QR, and each person's link then becomes null.
    const links = new Map<string, string>()
    if (levaOCampo(modelo, 'qrVerificacao'))
      for (const parte of fatiar(pessoas, MAXIMO_POR_REGISTRO)) {
        const funcionarioIds = parte.map(({ id }) => id)
        // Requests go one after another, each with at most MAXIMO_POR_REGISTRO people: 450 people
        // take three, of 200, 200 and 50. A rejection leaves the function at once, so the caller
        // receives neither html nor ids.
        const feito = await registrarEmissao({ empresaId, modeloId: modelo.id, funcionarioIds, emissaoISO })
        loteIds.push(feito.loteId)
        for (const [id, link] of feito.links) links.set(id, link)
      }
    const assinatura = assinaturaDaEmpresa(config, empresaId)
    prontos.push({
      modelo,
      empresa,
      assinaturaDataUrl: assinatura?.rubricaDataUrl ?? null,
      assinaturasClaras: await tingirAssinatura(assinatura?.rubricaDataUrl, coresClarasDaAssinatura(modelo)),
      quemAutentica: assinatura,
      pessoas: pessoas.map(funcionario => {
        // A null link passes through the && below, so qrSvg is null too and no QR is drawn from an
        // empty value.
        const link = links.get(funcionario.id) ?? null
        return {
          funcionario,
          fotoUrl: funcionario.fotoUrl || null,
          linkVerificacao: link,
          qrSvg: link && qrEmSvg(link),
        }
      }),
    })
  }
  return { html: documentoDeImpressao({ lotes: prontos, layout, emissaoISO }), loteIds }
}
