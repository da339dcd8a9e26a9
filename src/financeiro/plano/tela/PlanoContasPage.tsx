import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AbaDasMargens } from '../../margens/tela/AbaDasMargens'
import { AbaDoPlano } from './AbaDoPlano'
import { AbaDosCentros } from './AbaDosCentros'
import { mesCurto } from './mesCurto'
import { useDadosDoPlano } from './useDadosDoPlano'

const ABAS = [
  { valor: 'plano', rotulo: 'Plano de contas', Aba: AbaDoPlano },
  { valor: 'centros', rotulo: 'Centros de custo', Aba: AbaDosCentros },
  { valor: 'margens', rotulo: 'Margens', Aba: AbaDasMargens },
] as const

const MESES_NA_LISTA = 24

export function PlanoContasPage() {
  const [busca, setBusca] = useSearchParams()
  const atual = hoje().slice(0, 7)
  const [mes, setMes] = useState(atual)
  const dados = useDadosDoPlano(mes)
  const { valor, Aba } = ABAS.find(aba => aba.valor === busca.get('aba')) ?? ABAS[0]
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Plano de contas e centros de custo"
        subtitulo="A categoria diz com o que se gastou; o posto ou o centro de custo diz onde."
        acoes={
          <>
            <Segmentos
              rotulo="O que mostrar"
              valor={valor}
              opcoes={ABAS}
              onChange={aba => setBusca({ aba }, { replace: true })}
            />
            <div data-sem-aviso className="w-28">
              <Selecao aria-label="Mês" value={mes} onChange={({ target }) => setMes(target.value)}>
                {Array.from({ length: MESES_NA_LISTA }, (_, n) => mesAnterior(atual, n)).map(um => (
                  <option key={um} value={um}>
                    {mesCurto(um)}
                  </option>
                ))}
              </Selecao>
            </div>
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
