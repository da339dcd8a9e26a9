import { diaNoFuso } from '@/data/calendario/fuso'
import { type EstadoDaLeitura, TUDO_LIDO } from '@/data/leituras/estado'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { quandoFoi } from '../saldos/documentosQueValem'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'
import { useCabecalhoDoAlmox } from './useCabecalhoDoAlmox'
import { useMarcaDaEmpresa } from './useMarcaDaEmpresa'
import { useMarcaDoPosto } from './useMarcaDoPosto'

/** A do comprovante: de quem empregava a pessoa, ou servia o posto, quando o material mudou de mãos. O estoque é de todas. */
export function useMarcaDoDocumento(documento: DocumentoDoAlmoxarifado): {
  marca: MarcaDoPapel
  leitura: EstadoDaLeitura
} {
  const doEstoque = useCabecalhoDoAlmox()
  const marcaDe = useMarcaDaEmpresa()
  const { marcaDoPosto, leitura } = useMarcaDoPosto()
  const { destino } = documento
  if (destino?.tipo === 'posto') {
    const { postoId, clienteId } = destino
    return { marca: marcaDoPosto({ postoId, clienteId, data: diaNoFuso(quandoFoi(documento)) }), leitura }
  }
  return { marca: destino?.tipo === 'pessoa' ? marcaDe(destino.empresaId) : doEstoque, leitura: TUDO_LIDO }
}
