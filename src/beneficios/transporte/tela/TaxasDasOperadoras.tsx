/*
 * Edits the dated fees that card operators charge the company on each recharge, as a repeatable
 * list inside the parameters form. ListaRepetivel gets the stored records and returns the whole
 * new list, which goes to the draft under taxasDasOperadorasVT; each field changes only its part
 * of one record. A change of fee is best entered as another row with its own start day, because
 * taxaDaOperadora looks for the record in force on the day it is asked about.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { hoje } from '@/data/calendario/fuso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { BlocoDosParametros } from '@/folha/parametros/tela/BlocoDosParametros'
import { NumeroDoParametro } from '@/folha/parametros/tela/campos'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import type { TaxaDatada } from '../../tipos'
import { nomeDoSistema, SISTEMAS_DE_CARTAO } from '../cartoes'
import { registrosDe } from '../valeTransporte'

/**
 * A function and not a constant, so that each added row gets its own id and the current day. The !
 * relies on SISTEMAS_DE_CARTAO having at least one entry; an empty list would throw here. As desde
 * starts at today and taxaDaOperadora prefers the latest start, a new row can outrank an older one
 * for the same card straight away.
 */
const taxaNova = (): TaxaDatada => ({
  id: `taxa-${novoId(8)}`,
  sistema: SISTEMAS_DE_CARTAO[0]!.id,
  desde: hoje(),
  pct: 0,
  condicao: 'pedido por arquivo',
  fonte: '',
})

/**
 * Both end days count as in force, and a blank "Até" leaves the fee open, because taxaDaOperadora
 * then compares the day with itself. If two rows for one card cover the same day, the one that
 * starts later wins.
 */
export const TaxasDasOperadoras = ({ form, mudar }: PropsDaAba) => (
  <BlocoDosParametros
    id="taxas-das-operadoras"
    titulo="Taxa das operadoras"
    ajuda="O que a operadora de cada cartão cobra da empresa sobre a recarga. Entra no custo do pedido, e nunca no desconto de quem recebe o vale."
  >
    <ListaRepetivel
      itens={registrosDe(form.taxasDasOperadorasVT)}
      mudar={taxasDasOperadorasVT => mudar({ taxasDasOperadorasVT })}
      novo={taxaNova}
      rotuloDeAdicionar="Taxa"
      vazio="Nenhuma taxa: o pedido custa o valor das recargas."
      minimo={LARGURA_ESTREITA}
      titulo={({ sistema }) => nomeDoSistema(sistema)}
      campos={({ sistema, pct, desde, ate, condicao, fonte }, mudarTaxa) => (
        <>
          <CampoForm label="Cartão">
            <Selecao
              value={sistema}
              opcoes={SISTEMAS_DE_CARTAO}
              aoEscolher={escolhido => mudarTaxa({ sistema: escolhido })}
            />
          </CampoForm>
          <NumeroDoParametro
            rotulo="Taxa (%)"
            de={0}
            ate={30}
            casas={2}
            valor={pct}
            aoMudar={novo => mudarTaxa({ pct: novo })}
          />
          <CampoForm label="Desde">
            <CampoData value={desde} aoMudar={dia => mudarTaxa({ desde: dia })} />
          </CampoForm>
          <CampoForm label="Até" hint="Vazio, ainda vale.">
            <CampoData value={ate ?? ''} aoMudar={dia => mudarTaxa({ ate: dia })} />
          </CampoForm>
          <CampoForm label="Quando se paga">
            <CampoTexto maxLength={120} value={condicao} aoMudar={texto => mudarTaxa({ condicao: texto })} />
          </CampoForm>
          <CampoForm label="Onde está escrito">
            <CampoTexto
              maxLength={160}
              placeholder="Ex.: contrato com a operadora"
              value={fonte}
              aoMudar={texto => mudarTaxa({ fonte: texto })}
            />
          </CampoForm>
        </>
      )}
    />
  </BlocoDosParametros>
)
