import type { MunicipioFiscal, ServicoFiscal } from '../fiscal/tipos'

/** O que uma nota usa do catálogo e ninguém confirmou ainda. `ibscbs` só vem quando a nota o leva. */
export const oQueEstaAConfirmar = (
  servico: ServicoFiscal,
  municipio: MunicipioFiscal | null,
  ibscbs?: { aConfirmar: boolean },
): string[] => [
  ...(servico.aConfirmar ? [`O serviço "${servico.nome}"`] : []),
  ...(municipio?.aConfirmar ? [`O município ${municipio.nome}/${municipio.uf}`] : []),
  ...(ibscbs?.aConfirmar ? ['A configuração do IBS/CBS'] : []),
]
