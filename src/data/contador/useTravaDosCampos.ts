/*
 * Tells a form which of its fields are locked and what to show on each. The managed paths come
 * from the inventory, the switch from the organisation's mark, and the stamps from the record.
 */
import { useMemo } from 'react'
import { ajustesDaCentral, caminhosDosCampos, camposGerenciados } from './mapeamentos'
import { type EstadoDoCampo, entradaDoMapa, seloDoCampo, seloDoRegistro } from './seloDoCampo'
import { useMarcaDaCentral } from './useMarcaDaCentral'

export interface TravaDosCampos {
  ligada: boolean
  travado: (caminho: string) => boolean
  algumTravado: (caminhos: readonly string[]) => boolean
  /** Nulo no campo que a equipe edita. */
  estado: (caminho: string) => EstadoDoCampo | null
}

export function useTravaDosCampos(colecao: string, doc: string | null, registro?: object | null): TravaDosCampos {
  const marca = useMarcaDaCentral()
  const gerenciados = useMemo(() => caminhosDosCampos(camposGerenciados(colecao, doc)), [colecao, doc])
  // Managed paths have at most two levels, so a deeper one is cut first: 'esocial.fpas.x' is
  // checked as 'esocial.fpas'.
  const travado = (caminho: string) => marca.trava && gerenciados.includes(caminho.split('.', 2).join('.'))
  return {
    ligada: marca.trava,
    travado,
    algumTravado: caminhos => caminhos.some(travado),
    estado(caminho) {
      if (!travado(caminho)) return null
      // Only the presence of a truthy entry counts, not its content.
      const ajustadoNoDocumento = !!entradaDoMapa(registro, ajustesDaCentral, caminho)
      return seloDoCampo({ marca, selo: seloDoRegistro(registro, caminho), ajustadoNoDocumento })
    },
  }
}
