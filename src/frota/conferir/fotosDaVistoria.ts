import { fotoEhDaVistoria } from '../fotos/caminhos'
import type { ParteDaVistoria, Vistoria } from '../tipos'

type Autoria = Pick<Vistoria, 'id' | 'motoristaUid'>

export const fotosDaParte = ({ id, motoristaUid }: Autoria, { fotos }: Pick<ParteDaVistoria, 'fotos'>): string[] =>
  fotos.filter(caminho => fotoEhDaVistoria(caminho, motoristaUid, id))

/** Todas as que são mesmo dela: a do painel e as das partes. */
export const fotosDaVistoria = (vistoria: Autoria & Pick<Vistoria, 'partes' | 'fotoPainel'>): string[] =>
  fotosDaParte(vistoria, {
    fotos: [vistoria.fotoPainel ?? '', ...Object.values(vistoria.partes).flatMap(({ fotos }) => fotos)],
  })
