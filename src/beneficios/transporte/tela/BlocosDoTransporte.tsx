/*
 * Draws the transport part of a parameters form: fares, integrations and operator fees, all edited
 * on the single draft in form. No copy of the lists is kept here: an edit builds a new list, hands
 * it to mudar under its own field, and the next render reads it back from form. The same fare
 * table goes to the integration cards, so a fare added above can be ticked below. Removing a fare
 * waits for a server check first, while an integration leaves the list at once.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { BotaoAdicionar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { BlocoDosParametros } from '@/folha/parametros/tela/BlocoDosParametros'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import type { IntegracaoVt, TarifaVt } from '../../tipos'
import { registrosDe } from '../valeTransporte'
import { CartaoDaIntegracao } from './CartaoDaIntegracao'
import { ListaDeTarifas } from './ListaDeTarifas'
import { PainelDaPrefeitura } from './PainelDaPrefeitura'
import { TaxasDasOperadoras } from './TaxasDasOperadoras'
import { useRemocaoDeTarifa } from './useRemocaoDeTarifa'

/**
 * The record with this id is replaced by a copy with parte laid over it, and the others keep their
 * references. An id that is not in the list changes no record.
 */
const comMudanca = <T extends { id: string }>(lista: readonly T[], id: string, parte: Partial<T>): T[] =>
  lista.map(item => (item.id === id ? { ...item, ...parte } : item))

const sem = <T extends { id: string }>(lista: readonly T[], id: string): T[] => lista.filter(item => item.id !== id)

/**
 * With no name, the new row opens with its details showing; at 0 centavos it carries the "sem
 * valor" mark until a price is typed.
 */
const tarifaNova = (): TarifaVt => ({ id: `tar-${novoId(8)}`, nome: '', modo: 'onibus', valorCentavos: 0 })

const integracaoNova = (): IntegracaoVt => ({
  id: `int-${novoId(8)}`,
  nome: '',
  tarifaIds: [],
  conducoes: 2,
  tetoCentavos: 0,
})

export function BlocosDoTransporte({ form, mudar }: PropsDaAba) {
  // A missing list becomes an empty one here, and entries that are not objects are left out of
  // whatever the next edit writes back.
  const tarifas = registrosDe(form.tarifasVT)
  const integracoes = registrosDe(form.integracoesVT)
  const removerTarifa = useRemocaoDeTarifa({ form, mudar })
  return (
    <>
      <BlocoDosParametros
        id="tarifas-de-transporte"
        titulo="Tarifas de transporte"
        ajuda="Mudar um preço aqui muda o vale de todas as rotas que usam a tarifa. Quando a passagem sobe, mude o preço e diga em que mês subiu: a que está na rota de alguém não se remove."
      >
        <PainelDaPrefeitura tabela={tarifas} aoMudar={tarifasVT => mudar({ tarifasVT })} />
        <ListaDeTarifas
          tarifas={tarifas}
          mudar={(id, parte) => mudar({ tarifasVT: comMudanca(tarifas, id, parte) })}
          remover={removerTarifa}
        />
        <BotaoAdicionar onClick={() => mudar({ tarifasVT: [...tarifas, tarifaNova()] })}>Tarifa</BotaoAdicionar>
      </BlocoDosParametros>
      <BlocoDosParametros
        id="integracoes"
        titulo="Integrações"
        ajuda="Várias conduções por um preço só. Cada rota usa a que mais economiza, desde que os trechos se paguem no mesmo cartão."
      >
        {!integracoes.length && (
          <NotaDoFormulario>Nenhuma integração: cada trecho custa a tarifa cheia.</NotaDoFormulario>
        )}
        {integracoes.map(integracao => (
          <CartaoDaIntegracao
            key={integracao.id}
            integracao={integracao}
            tabela={tarifas}
            mudar={parte => mudar({ integracoesVT: comMudanca(integracoes, integracao.id, parte) })}
            remover={() => mudar({ integracoesVT: sem(integracoes, integracao.id) })}
          />
        ))}
        <BotaoAdicionar onClick={() => mudar({ integracoesVT: [...integracoes, integracaoNova()] })}>
          Integração
        </BotaoAdicionar>
      </BlocoDosParametros>
      <TaxasDasOperadoras form={form} mudar={mudar} />
    </>
  )
}
