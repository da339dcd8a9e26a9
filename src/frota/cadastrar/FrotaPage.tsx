/*
 * Puts together the fleet page: the title, the bar of tabs and their contents, all fed by a single
 * useFrota call. A tab is mounted the first time it is opened and afterwards only hidden, so its
 * state is still there on coming back.
 */
import { Activity, type ComponentType, useState } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AbaDeAbastecimentos } from '../abastecer/AbaDeAbastecimentos'
import { AbaDeAjustes } from '../ajustar/AbaDeAjustes'
import { AbaDeQuemConfirma } from '../ajustar/AbaDeQuemConfirma'
import { AbaDeCondutores } from '../condutores/AbaDeCondutores'
import { AbaDeManutencao } from '../consertar/AbaDeManutencao'
import { AbaDeMultas } from '../multas/AbaDeMultas'
import { AbaDaFicha } from '../relatorios/AbaDaFicha'
import { AbaDeRelatorios } from '../relatorios/AbaDeRelatorios'
import { type Frota, useFrota } from '../useFrota'
import { AbaDeVeiculos } from './AbaDeVeiculos'

/**
 * One shape of props for every tab, which lets the page render them all from one table.
 */
export interface PropsDaAba {
  frota: Frota
}

/**
 * valor names the tab in the view, in the list of visited ones and as the React key, so it must be
 * unique.
 */
const ABAS: readonly { valor: string; rotulo: string; Conteudo: ComponentType<PropsDaAba> }[] = [
  { valor: 'veiculos', rotulo: 'Veículos', Conteudo: AbaDeVeiculos },
  { valor: 'ficha', rotulo: 'Ficha', Conteudo: AbaDaFicha },
  { valor: 'condutores', rotulo: 'Condutores', Conteudo: AbaDeCondutores },
  { valor: 'abastecimentos', rotulo: 'Abastecimentos', Conteudo: AbaDeAbastecimentos },
  { valor: 'manutencao', rotulo: 'Manutenção', Conteudo: AbaDeManutencao },
  { valor: 'multas', rotulo: 'Multas', Conteudo: AbaDeMultas },
  { valor: 'relatorios', rotulo: 'Relatórios', Conteudo: AbaDeRelatorios },
  { valor: 'recebem', rotulo: 'Quem confirma', Conteudo: AbaDeQuemConfirma },
  { valor: 'ajustes', rotulo: 'Ajustes', Conteudo: AbaDeAjustes },
]

/**
 * No tab is mounted while there is an error or loading is under way, and an error takes the place
 * of the skeleton.
 */
export function FrotaPage() {
  const { frota, carregando, erro } = useFrota()
  const [aba, abrirAba] = useVistaDaTela('aba', ABAS)
  // Starting on 'veiculos' and then opening 'multas' gives ['veiculos', 'multas']: both mounted,
  // only the second visible.
  const [vistas, setVistas] = useState([aba])
  // Setting state during render makes React render again straight away; the includes test is what
  // stops it from looping.
  if (!vistas.includes(aba)) setVistas([...vistas, aba])
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Os carros, quem os dirige e o que custam." />
      <Segmentos rotulo="Partes do Controle de Frota" valor={aba} opcoes={ABAS} aoMudar={abrirAba} />
      {erro ? <ErroComTentar mensagem={erro} /> : carregando && <Esqueleto linhas={8} altura="h-12" />}
      {!erro &&
        !carregando &&
        ABAS.filter(({ valor }) => vistas.includes(valor)).map(({ valor, Conteudo }) => (
          <Activity key={valor} mode={valor === aba ? 'visible' : 'hidden'}>
            <Conteudo frota={frota} />
          </Activity>
        ))}
    </Pagina>
  )
}
