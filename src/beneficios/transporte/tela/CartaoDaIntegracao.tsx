/*
 * Edits one integration, a group of fares ridden together for a single price, as a card of fields.
 * It holds no state: the values come from integracao, and each field sends mudar just the part it
 * changed, which the parent merges into the record by id. The table supplies both the tick boxes
 * and the choices for the mandatory ride. Messages from validarIntegracao are worked out again on
 * each render and shown under the fields; they inform, and do not hold back an edit.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { NumeroDoParametro } from '@/folha/parametros/tela/campos'
import type { IntegracaoVt, TarifaVt } from '../../tipos'
import { MODOS_DE_TRANSPORTE } from '../cartoes'
import { nomeDaIntegracao, validarIntegracao } from '../integracoes'
import { EscolhaDoCartao } from './EscolhaDoCartao'

interface Props {
  integracao: IntegracaoVt
  tabela: readonly TarifaVt[]
  /**
   * Takes a partial record, so a field left out of parte keeps its value. To clear an optional
   * field the card sends null explicitly, as it does for exigeTarifaId and programa.
   */
  mudar: (parte: Partial<IntegracaoVt>) => void
  remover: () => void
}

/**
 * A fare may still be unnamed, since new ones start that way; the label of its transport mode
 * stands in so that its tick box and option can be read.
 */
const nomeDaTarifa = ({ nome, modo }: TarifaVt): string => nome || MODOS_DE_TRANSPORTE[modo]

export function CartaoDaIntegracao({ integracao, tabela, mudar, remover }: Props) {
  const { nome, conducoes, tetoCentavos, exigeTarifaId, exigeCadastro, programa, sistema } = integracao
  // A record may come without the list; the fallback lets includes, filter and the spread below
  // work on it.
  const tarifaIds = integracao.tarifaIds ?? []
  // While programa is 'bui', the "Exige cadastro" box shows ticked and locked, but exigeCadastro
  // itself is not written. Clearing the programme therefore brings the box back to whatever was
  // stored before.
  const doBui = programa === 'bui'
  // Ticking appends, so the ids stay in the order they were ticked, not in table order. From ['a',
  // 'b'], ticking 'c' sends ['a', 'b', 'c'], and unticking 'a' sends ['b'].
  const marcar = (id: string, marcada: boolean) =>
    mudar({ tarifaIds: marcada ? [...tarifaIds, id] : tarifaIds.filter(outro => outro !== id) })
  return (
    <CartaoDeLinha
      role="group"
      aria-label={nomeDaIntegracao(integracao)}
      titulo={nomeDaIntegracao(integracao)}
      resumo={`${conducoes} conduções por ${formatarCentavos(tetoCentavos)}`}
      acoes={<BotaoRemover onClick={remover} />}
    >
      <div className="grid grid-cols-2 gap-3 md:grid-cols-[1fr_7rem_10rem]">
        <CampoForm label="Nome" className="max-md:col-span-2">
          <CampoTexto value={nome} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <NumeroDoParametro
          rotulo="Conduções"
          de={1}
          ate={12}
          valor={conducoes}
          aoMudar={novo => mudar({ conducoes: novo })}
        />
        <CampoForm label="Valor da viagem">
          <CampoDinheiro valueCents={tetoCentavos} aoMudar={novo => mudar({ tetoCentavos: novo })} />
        </CampoForm>
      </div>
      <fieldset className="min-w-0">
        <legend className="text-sm font-medium text-slate-700">Tarifas que entram</legend>
        <div className="grid gap-x-4 sm:grid-cols-2 lg:grid-cols-3">
          {tabela.map(tarifa => (
            <LinhaDeMarcar
              key={tarifa.id}
              checked={tarifaIds.includes(tarifa.id)}
              aoMudar={marcada => marcar(tarifa.id, marcada)}
            >
              {nomeDaTarifa(tarifa)}{' '}
              <span className="text-slate-600 tabular-nums">{formatarCentavos(tarifa.valorCentavos)}</span>
            </LinhaDeMarcar>
          ))}
        </div>
      </fieldset>
      <div className="grid gap-x-3 gap-y-2 sm:grid-cols-2">
        <CampoForm label="Condução obrigatória">
          <Selecao
            value={exigeTarifaId ?? ''}
            aoEscolher={exigeTarifaId => mudar({ exigeTarifaId: exigeTarifaId || null })}
            vazio="Nenhuma"
            opcoes={tabela.map(tarifa => ({ id: tarifa.id, nome: nomeDaTarifa(tarifa) }))}
          />
        </CampoForm>
        <EscolhaDoCartao
          rotulo="Cartão em que se paga"
          automatico="O que os trechos têm em comum"
          sistema={sistema}
          aoMudar={novo => mudar({ sistema: novo })}
        />
        <LinhaDeMarcar
          checked={doBui}
          aoMudar={bui => mudar({ programa: bui ? 'bui' : null })}
          detalhe="Pede cartão habilitado e tem limite de renda."
        >
          É do Bilhete Único Intermunicipal
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={doBui || exigeCadastro === true}
          disabled={doBui}
          aoMudar={novo => mudar({ exigeCadastro: novo })}
          detalhe="Só vale para quem tem cartão habilitado na ficha."
        >
          Exige cadastro
        </LinhaDeMarcar>
      </div>
      {validarIntegracao(integracao, tabela).map(aviso => (
        <AvisoEmLinha key={aviso}>{aviso}</AvisoEmLinha>
      ))}
    </CartaoDeLinha>
  )
}
