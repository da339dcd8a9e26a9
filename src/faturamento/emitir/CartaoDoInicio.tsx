/*
 * Shows, for each visible company, the first month it invoices through this system, and lets an
 * authorised person confirm or change it. The card reads contracts and invoices, derives one start
 * per company and hands each to its own small form. Each form keeps its choice to itself until the
 * button saves it.
 */
import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { useEmpresa } from '@/sessao/empresa'
import type { Quem } from '../aprovar/tipos'
import { mesDaJanela } from '../fatura/janelaDasFaturas'
import { useFaturasDaJanela } from '../fatura/useFaturasDaJanela'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { CampoDaCompetencia } from './CampoDaCompetencia'
import { confirmarInicio } from './confirmarInicio'
import { type InicioDoFaturamento, inicioDoFaturamentoPorEmpresa } from './inicioDoFaturamento'

interface Props {
  nome: string
  /**
   * Either a confirmed month or a suggestion; the flag confirmado decides both the hint and
   * whether the button can be pressed.
   */
  inicio: InicioDoFaturamento
  quem: Quem
  podeMudar: boolean
}

function InicioDaEmpresa({ nome, inicio, quem, podeMudar }: Props) {
  const { gravar, gravando } = useGravacao()
  const [escolhida, setEscolhida] = useState<Mes>()
  // Until someone picks a month, the field follows the stored or suggested one, so fresh data
  // shows up without resetting any state.
  const competencia = escolhida ?? inicio.competencia
  return (
    <div className="flex flex-col items-start gap-2">
      <CampoForm
        className="w-full"
        label={nome}
        hint={
          inicio.confirmado
            ? `Confirmado por ${inicio.porNome ?? 'alguém'} em ${diaBr(inicio.em)}.`
            : 'Sugestão, ainda sem confirmar.'
        }
      >
        <CampoDaCompetencia
          id={`inicio-${inicio.empresaId}`}
          disabled={!podeMudar}
          valor={competencia}
          aoMudar={setEscolhida}
        />
      </CampoForm>
      {podeMudar && (
        <Botao
          variante="secundario"
          disabled={gravando || (inicio.confirmado && competencia === inicio.competencia)}
          onClick={() =>
            gravar(() => confirmarInicio([inicio.empresaId], competencia, quem), 'gravar o início do faturamento')
          }
        >
          Confirmar
        </Botao>
      )}
    </div>
  )
}

/**
 * The permission comes from the caller and only disables the fields and hides the buttons here;
 * the months stay readable without it.
 */
export function CartaoDoInicio({ podeMudar }: { podeMudar: boolean }) {
  const { empresasVisiveis } = useEmpresa()
  const { cfgFat: cfg, quem } = useControlesDoFaturamento({ pedidos: false })
  const contratos = useCollection('contratos')
  const janela = useFaturasDaJanela(mesDaJanela(hoje()))
  // Computed on every render, even while the readings are still arriving; the result is only shown
  // once AguardarLeitura lets it through.
  const inicios = inicioDoFaturamentoPorEmpresa({
    cfg,
    contratos: contratos.data,
    faturas: janela.faturas,
    ate: hoje(),
  })
  return (
    <Cartao>
      <CabecalhoDoCartao apoio="O primeiro mês que cada empresa fatura por aqui. Os anteriores não aparecem em “A faturar”.">
        Início do faturamento neste sistema
      </CabecalhoDoCartao>
      <AguardarLeitura leitura={estadoDasLeituras(janela, contratos)} oQue="os lançamentos">
        <div className="grid gap-4 *:min-w-0 lg:grid-cols-2">
          {empresasVisiveis.map(({ id, nome }) => {
            const inicio = inicios.get(id)
            // A company with no entry in the map gets no form. The key ties the picked month to
            // the company, so a change in the list does not move one company's choice to another.
            return inicio && <InicioDaEmpresa key={id} nome={nome} inicio={inicio} quem={quem} podeMudar={podeMudar} />
          })}
        </div>
      </AguardarLeitura>
    </Cartao>
  )
}
