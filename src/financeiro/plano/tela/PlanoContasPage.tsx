/*
 * Shows three tabs over one month of finance data. Two screen-state hooks hold the chosen tab and
 * the month; the month feeds useDadosDoPlano, whose whole result is spread into the chosen tab's
 * component, so the tabs share one load and one set of props. An error takes precedence over
 * loading, and loading over the tab.
 */
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AbaDasMargens } from '../../margens/tela/AbaDasMargens'
import { AbaDoPlano } from './AbaDoPlano'
import { AbaDosCentros } from './AbaDosCentros'
import { useDadosDoPlano } from './useDadosDoPlano'

const ABAS = [
  { valor: 'plano', rotulo: 'Plano de contas', Aba: AbaDoPlano },
  { valor: 'centros', rotulo: 'Centros de custo', Aba: AbaDosCentros },
  { valor: 'margens', rotulo: 'Margens', Aba: AbaDasMargens },
] as const

export function PlanoContasPage() {
  const atual = hoje().slice(0, 7)
  const [valor, setAba] = useVistaDaTela('aba', ABAS)
  const [{ mes }, mudar] = useFiltrosDaTela({ mes: atual })
  // An empty month in the filter falls back to the current one, here and in the picker alike, so
  // the query gets a usable month.
  const dados = useDadosDoPlano(mes || atual)
  const { Aba } = ABAS.find(aba => aba.valor === valor)!
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Plano de contas e centros de custo"
        subtitulo="A categoria diz com o que se gastou; o posto ou o centro de custo diz onde."
        acoes={
          <>
            <Segmentos rotulo="O que mostrar" valor={valor} opcoes={ABAS} aoMudar={setAba} />
            <CampoMes setas ate={atual} valor={mes || atual} aoMudar={outro => mudar({ mes: outro })} />
          </>
        }
      />
      {dados.erro ? (
        <Aviso gravidade="impede">{dados.erro}</Aviso>
      ) : dados.carregando ? (
        <Esqueleto linhas={8} altura="h-10" />
      ) : (
        <Aba {...dados} />
      )}
    </Pagina>
  )
}
