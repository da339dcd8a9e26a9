import { entraNaTrava, inventarioDaCentral } from '../trava/mapeamentos'
import { ambiente } from './textos'

export interface GrupoDeCamposDaTela {
  onde: string
  soEmAberto: boolean
  travam: string[]
  aindaComAEquipe: string[]
}

export function camposPorTela(inventario = inventarioDaCentral): GrupoDeCamposDaTela[] {
  return [...new Set(inventario.map(({ tela }) => tela))].map(onde => {
    const campos = inventario.filter(({ tela }) => tela === onde)
    const rotulos = (travam: boolean) => [
      ...new Set(campos.filter(campo => entraNaTrava(campo) === travam).map(({ rotulo, id }) => rotulo || id)),
    ]
    const soEmAberto = campos[0]?.quando === 'novos_e_em_aberto'
    return { onde, soEmAberto, travam: rotulos(true), aindaComAEquipe: rotulos(false) }
  })
}

export const tituloDoGrupo = ({ onde, soEmAberto }: GrupoDeCamposDaTela): string =>
  soEmAberto ? `${onde} ${ambiente.soEmAberto}` : onde
