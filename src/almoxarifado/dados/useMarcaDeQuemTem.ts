import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Dia } from '@/data/calendario/dias'
import { type EstadoDaLeitura, estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { Ativo } from '../tipos'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { useCabecalhoDoAlmox } from './useCabecalhoDoAlmox'
import { useMarcaDaEmpresa } from './useMarcaDaEmpresa'
import { useMarcaDoPosto } from './useMarcaDoPosto'

/** O que está na assistência é do posto de onde saiu, e volta a ele. */
export function quemTemOBem({
  posseTipo,
  posseId,
  postoBaseId,
  clienteId,
}: Ativo): DestinoDoAlmoxarifado | null | undefined {
  if (posseTipo === 'pessoa' && posseId) return { tipo: 'pessoa', funcionarioId: posseId }
  const postoId = posseTipo === 'posto' ? posseId : posseTipo === 'terceiro' && postoBaseId
  return postoId ? { tipo: 'posto', postoId, clienteId } : null
}

/**
 * A de um papel que diz com quem está o material, ou um bem: de quem empregava a pessoa nesse dia, ou servia o posto. O estoque é de
 * todas as empresas.
 */
export function useMarcaDeQuemTem(
  quem: DestinoDoAlmoxarifado | null | undefined,
  dia: Dia,
): { marca: MarcaDoPapel; leitura: EstadoDaLeitura } {
  const doEstoque = useCabecalhoDoAlmox()
  const marcaDe = useMarcaDaEmpresa()
  const { marcaDoPosto, leitura } = useMarcaDoPosto()
  const pessoa = quem?.tipo === 'pessoa' ? quem : null
  // A empresa que ficou no documento pode ser a nova de quem só se transfere daqui a dias, ou a que depois se corrigiu na ficha.
  const { data: ficha, ...daFicha } = useDoc('funcionarios_quadro', pessoa?.funcionarioId)
  if (pessoa)
    return {
      marca: marcaDe(ficha ? empresaNoDia(ficha, dia) : pessoa.empresaId),
      leitura: estadoDasLeituras(seTiverAcesso(daFicha)),
    }
  if (quem?.tipo !== 'posto') return { marca: doEstoque, leitura: estadoDasLeituras() }
  const { postoId, clienteId } = quem
  return { marca: marcaDoPosto({ postoId, clienteId, data: dia }), leitura }
}
