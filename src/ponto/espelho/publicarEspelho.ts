/*
 * Publishes one person's monthly time sheet on the portal. Page and fingerprint come from a single
 * read, so they describe the same punches.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import { type Publicacao, publicarNoPortal } from '@/comunicacao/publicados/publicarNoPortal'
import { mesBr } from '@/data/calendario/textos'
import { marcaComIdentidade } from '@/data/papel/layouts'
import { montarEspelho } from './papel/espelho'
import { type EspelhosDoMes, lerEspelhoDaPessoa } from './useEspelhosDoMes'

export async function publicarEspelho(
  ficha: Funcionario,
  espelhos: EspelhosDoMes,
  publicadoPor: string,
): Promise<Publicacao> {
  const { params, retrato } = await lerEspelhoDaPessoa(ficha, espelhos)
  // The company is the one of the sheet's month, which may differ from the current one after a
  // transfer; it goes as an empty string when none is found.
  return publicarNoPortal({
    funcionarioId: ficha.id,
    empresaId: empresaNoMes(ficha, espelhos.mes) ?? '',
    tipo: 'espelho',
    referencia: espelhos.mes,
    titulo: `Espelho de ponto ${mesBr(espelhos.mes)}`,
    html: montarEspelho(params),
    retrato,
    logoDataUrl: marcaComIdentidade({ empresa: '' }).logoDataUrl,
    publicadoPor,
  })
}
