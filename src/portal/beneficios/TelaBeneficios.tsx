/*
 * Shows a person's vouchers and benefits: the purchases of the latest month, what they receive, a
 * way to report a faulty card, and then the earlier months. `TelaBeneficios` loads the data and
 * hands it to `Beneficios`, which groups the purchases by month and has `ComprasDoMes` draw each
 * group. The buttons that open a request appear only when its type is open to the person.
 */
import type { Mes } from '@/data/calendario/dias'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import {
  BotaoDoPortal,
  GrupoDeLinhas,
  SecaoDoPortal,
  SeloDoPortal,
  type TomDoPortal,
  useDinheiro,
} from '../moldura/blocos/kit'
import { LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaComMes, nomeDoMes, quantosDias } from '../moldura/datasEmPalavras'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import type { BeneficiosNoPortal, CompraNoPortal } from './servidor/beneficios'

/**
 * A code that is not listed here is shown as it came, so a new kind of benefit still gets a title.
 */
const NOMES: Readonly<Record<string, string>> = {
  VT: 'Vale-transporte',
  VR: 'Vale-refeição',
  VA: 'Vale-alimentação',
}

/**
 * Keyed by the purchase's own `situacao` type: adding a state there without words and tone here
 * fails to compile.
 */
const SITUACOES: Readonly<Record<CompraNoPortal['situacao'], { palavra: string; tom: TomDoPortal }>> = {
  em_preparo: { palavra: 'Em preparo', tom: 'neutro' },
  enviado: { palavra: 'Pedido à operadora', tom: 'neutro' },
  creditado: { palavra: 'Caiu no cartão', tom: 'certo' },
}

/**
 * Expects purchases of a single month, already filtered by the caller; `rotulo` names the group
 * with that month.
 */
function ComprasDoMes({ compras, rotulo }: { compras: readonly CompraNoPortal[]; rotulo: string }) {
  const { hoje } = usePortal()
  const dinheiro = useDinheiro()
  return (
    <GrupoDeLinhas rotulo={rotulo}>
      {compras.map(({ codigo, dias, ajusteCentavos, fornecedora, valorCentavos, situacao, creditoEm }, i) => {
        const { palavra, tom } = SITUACOES[situacao]
        // The sign goes into words, so the amount is made positive first: -1250 gives the money
        // text for 1250 followed by 'a menos'. Null or zero is falsy and is dropped from the line
        // by `filter(Boolean)`.
        const ajuste =
          ajusteCentavos &&
          `acerto de ${dinheiro(Math.abs(ajusteCentavos))} ${ajusteCentavos > 0 ? 'a mais' : 'a menos'}`
        // The index serves as key because nothing in a purchase is sure to be unique: the same
        // code may come twice in a month. Days and value are compared with null, not tested for
        // truth, so a zero value is still shown. The date joins the badge once `creditoEm` is set,
        // whatever the state.
        return (
          <LinhaDaLista
            key={i}
            titulo={NOMES[codigo] ?? codigo}
            apoio={[dias !== null && quantosDias(dias), ajuste, fornecedora].filter(Boolean).join(' · ')}
            direita={valorCentavos !== null && dinheiro(valorCentavos)}
            aoLado={
              <SeloDoPortal tom={tom}>
                {creditoEm ? `${palavra} em ${diaComMes(creditoEm, hoje)}` : palavra}
              </SeloDoPortal>
            }
          />
        )
      })}
    </GrupoDeLinhas>
  )
}

/**
 * Gets the loaded data spread as props, so its parameter names are the fields of
 * `BeneficiosNoPortal`.
 */
function Beneficios({ recebe, compras, haMais }: BeneficiosNoPortal) {
  const { hoje, ir } = usePortal()
  const abertos = useTiposAbertos()
  // The Set removes repeated months, then sort and reverse put the newest first, relying on months
  // whose text order is their time order. Purchases of March, February and March give March as
  // `ultimo` and February alone in `anteriores`. With no purchases, `ultimo` is undefined and the
  // rest is an empty list.
  const [ultimo, ...anteriores] = [...new Set(compras.map(({ competencia }) => competencia))].sort().reverse()
  const titulo = (mes: Mes) => comInicialMaiuscula(nomeDoMes(mes, hoje))
  // Filters the full list again for each month, which keeps the purchases in the order they came.
  const doMes = (mes: Mes) => (
    <ComprasDoMes rotulo={titulo(mes)} compras={compras.filter(({ competencia }) => competencia === mes)} />
  )
  // Both lists must be empty: someone with past purchases but no current benefit still sees the
  // history. This return has to stay below the hooks, which React needs to run in the same order
  // on every render. 'Avisar' opens a question with its subject filled in, and the word is encoded
  // because of its accent.
  if (!recebe.length && !compras.length)
    return (
      <VazioDoPortal
        titulo="Nenhum benefício registrado"
        texto="Se você recebe vale e ele não aparece aqui, avise."
        acao={
          abertos?.has('duvida') && (
            <BotaoDoPortal
              aoClicar={() => ir(`pedir/duvida?assunto=beneficio&sobre=${encodeURIComponent('Benefícios')}`)}
            >
              Avisar
            </BotaoDoPortal>
          )
        }
      />
    )
  // `ultimo` is tested because there may be benefits with no purchase yet. `haMais` warns that the
  // list was cut short, so nobody takes the oldest month shown for the first one.
  return (
    <>
      {ultimo && <SecaoDoPortal titulo={titulo(ultimo)}>{doMes(ultimo)}</SecaoDoPortal>}
      {recebe.length > 0 && (
        <SecaoDoPortal titulo="O que você recebe">
          <GrupoDeLinhas>
            {recebe.map(({ nome, comoFunciona, fornecedora, cartao }) => (
              <LinhaDaLista
                key={nome}
                titulo={nome}
                apoio={[comoFunciona, fornecedora, cartao && `cartão ${cartao}`].filter(Boolean).join(' · ')}
              />
            ))}
          </GrupoDeLinhas>
        </SecaoDoPortal>
      )}
      {abertos?.has('vale_cartao') && (
        <BotaoDoPortal tipo="segundo" aoClicar={() => ir('pedir/vale_cartao')}>
          Meu cartão não funciona
        </BotaoDoPortal>
      )}
      {anteriores.length > 0 && (
        <SecaoDoPortal titulo="Meses anteriores">
          {anteriores.map(mes => (
            <div key={mes} className="flex flex-col gap-1">
              <h3 className="text-sm font-medium text-slate-600">{titulo(mes)}</h3>
              {doMes(mes)}
            </div>
          ))}
        </SecaoDoPortal>
      )}
      {haMais && <p className="text-sm text-slate-600">Há meses mais antigos. Para ver, peça ao RH.</p>}
    </>
  )
}

/**
 * `EstadoDaParte` takes the state of the request and calls the function with the data, so
 * `Beneficios` does not have to deal with loading or failure.
 */
export const TelaBeneficios = () => (
  <>
    <CabecalhoDaTela titulo="Vales e benefícios" voltarPara="" />
    <EstadoDaParte estado={usePortalMeu('beneficios')} oQue="os benefícios" linhas={5}>
      {beneficios => <Beneficios {...beneficios} />}
    </EstadoDaParte>
  </>
)
