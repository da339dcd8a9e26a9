/*
 * Draws the page where a person reads their own record, sees what is missing from it and leaves
 * the portal. The header comes from the 'resumo' part and the body from 'meusDados', two separate
 * reads. EstadoDaParte passes the loaded body to Dados, which draws missing items, document
 * validity and the value groups in that order. Rows that need action take their click handler from
 * useAbrirPapel, and the general correction link goes to the 'duvida' request.
 */
import { iniciais } from '@/data/texto/iniciais'
import { Valores } from '@/data/ui/pagina/Valores'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte } from '../moldura/blocos/estados'
import {
  BotaoDoPortal,
  CartaoDoPortal,
  GrupoDeLinhas,
  SecaoDoPortal,
  SeloDoPortal,
  type TomDoPortal,
} from '../moldura/blocos/kit'
import { LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaComMes } from '../moldura/datasEmPalavras'
import { PreferenciasDeLeitura } from '../moldura/PreferenciasDeLeitura'
import type { PropsDaTela } from '../moldura/telasDoPortal'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { useAbrirPapel } from '../pedidos/useAbrirPapel'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import type { MeusDadosNoPortal, ValidadeNoPortal } from './servidor/meusDados'

/**
 * Keyed by the server's own situations, so a situation added there does not compile until it gets
 * a tone here.
 */
const TONS: Readonly<Record<ValidadeNoPortal['situacao'], TomDoPortal>> = {
  em_dia: 'certo',
  vence: 'atencao',
  vencida: 'grave',
  sem_data: 'neutro',
}

function QuemSou() {
  const { dados } = usePortalMeu('resumo')
  // Without the summary the header is simply left out; the rest of the page does not wait for it.
  if (!dados) return null
  // Either cargo or posto may be empty: the filter before the join drops it, so the line never
  // starts or ends with a stray dot.
  const { nome, cargo, posto } = dados.pessoa
  return (
    <div className="flex items-center gap-3">
      <span
        aria-hidden
        className="flex size-14 shrink-0 items-center justify-center rounded-full bg-marca-100 text-lg font-semibold text-marca-800"
      >
        {iniciais(nome)}
      </span>
      <div className="min-w-0">
        <p className="text-lg font-semibold break-words text-slate-900">{nome}</p>
        <p className="text-slate-600">{[cargo, posto].filter(Boolean).join(' · ')}</p>
      </div>
    </div>
  )
}

/**
 * A validity row that is 'em_dia' gets no click handler, while the other three situations do. A
 * null validade leaves the row without its "Até" line, and an empty list drops its whole section.
 */
function Dados({ falta, validades, grupos }: MeusDadosNoPortal) {
  const { hoje, ir } = usePortal()
  // The returned function is called while drawing, once per row, and its result becomes that row's
  // click handler.
  const abrir = useAbrirPapel()
  // Until the open request types are known this is undefined, so the link stays hidden instead of
  // leading to a closed request.
  const podeAvisar = useTiposAbertos()?.has('duvida')
  return (
    <>
      {falta.length > 0 && (
        <SecaoDoPortal titulo="Falta na sua ficha" contagem={falta.length}>
          <GrupoDeLinhas>
            {falta.map(item => (
              <LinhaDaLista key={item} titulo={item} aoClicar={abrir(item, 'ficha')} />
            ))}
          </GrupoDeLinhas>
        </SecaoDoPortal>
      )}
      {validades.length > 0 && (
        <SecaoDoPortal titulo="Validade dos seus documentos">
          <GrupoDeLinhas>
            {validades.map(({ oQue, validade, situacao, texto }) => (
              <LinhaDaLista
                key={oQue}
                titulo={oQue}
                apoio={validade && `Até ${diaComMes(validade, hoje)}`}
                direita={<SeloDoPortal tom={TONS[situacao]}>{texto}</SeloDoPortal>}
                aoClicar={situacao === 'em_dia' ? undefined : abrir(oQue, 'validade')}
              />
            ))}
          </GrupoDeLinhas>
        </SecaoDoPortal>
      )}
      {grupos.map(({ titulo, linhas }) => (
        <SecaoDoPortal key={titulo} titulo={titulo}>
          <CartaoDoPortal className="p-4">
            <Valores letraGrande linhas={linhas.map(({ rotulo, valor }) => [rotulo, valor])} />
          </CartaoDoPortal>
        </SecaoDoPortal>
      ))}
      <p className="text-sm text-slate-600">
        Parte do número fica escondida, para proteger você. Mudança passa pelo RH.
      </p>
      {podeAvisar && (
        <BotaoDoPortal
          tipo="link"
          className="self-start"
          aoClicar={() => ir(`pedir/duvida?assunto=outro&sobre=${encodeURIComponent('Corrigir meus dados')}`)}
        >
          Algo está errado? Avise
        </BotaoDoPortal>
      )}
    </>
  )
}

/**
 * The hook sits inside the JSX but runs on every render, with no condition before it, as hooks
 * require.
 */
export const TelaMeusDados = ({ pedirSaida }: PropsDaTela) => (
  <>
    <CabecalhoDaTela titulo="Meus dados" voltarPara="" />
    <QuemSou />
    <EstadoDaParte estado={usePortalMeu('meusDados')} oQue="os seus dados" linhas={5}>
      {dados => <Dados {...dados} />}
    </EstadoDaParte>
    <PreferenciasDeLeitura />
    <BotaoDoPortal tipo="segundo" aoClicar={pedirSaida}>
      Sair do portal
    </BotaoDoPortal>
    <p className="text-sm text-slate-600">Para trocar a senha, saia e siga a tela de entrar.</p>
  </>
)
