/*
 * Groups the field inventory by screen and splits each group into labels that lock and labels that
 * stay with the team.
 */
import { entraNaTrava, inventarioDaCentral } from '@/data/contador/mapeamentos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { ambiente } from './textos'

export interface GrupoDeCamposDaTela {
  onde: string
  soEmAberto: boolean
  travam: string[]
  aindaComAEquipe: string[]
}

export function camposPorTela(inventario = inventarioDaCentral): GrupoDeCamposDaTela[] {
  return [...agruparPor(inventario, ({ tela }) => tela)].map(([onde, campos]) => {
    // A field without rotulo appears by its id, and repeated labels within a list collapse into
    // one.
    const rotulos = (travam: boolean) => [
      ...new Set(campos.filter(campo => entraNaTrava(campo) === travam).map(({ rotulo, id }) => rotulo || id)),
    ]
    // The first field of the screen decides for the whole group.
    const soEmAberto = campos[0]?.quando === 'novos_e_em_aberto'
    return { onde, soEmAberto, travam: rotulos(true), aindaComAEquipe: rotulos(false) }
  })
}

export const tituloDoGrupo = ({ onde, soEmAberto }: GrupoDeCamposDaTela): string =>
  soEmAberto ? `${onde} ${ambiente.soEmAberto}` : onde
