/*
 * Shows a person one month of clock records together with their bank of hours. TelaDoPonto picks
 * the month and its limits, fetches that month's data and hands it to PontoDoMes, which decides
 * which sections appear from what is null or empty. The chosen month is the state kept by the
 * screen; whether the full list of days is open is kept by PontoDoMes. Buttons lead out to the
 * mirror document or to a request already filled with the day.
 */
import { useState } from 'react'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import { Entenda } from '../moldura/blocos/explicacoes'
import { AvisoDoPortal, BotaoDoPortal, CartaoDoPortal, SecaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { diaComMes } from '../moldura/datasEmPalavras'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { ONDE_SE_BATE_O_PONTO } from '../ondeSeBateOPonto'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import { ListaDeDias } from './ListaDeDias'
import { MudarDeMes } from './MudarDeMes'
import type { BancoNoPortal, DiaDoPonto, PontoNoPortal } from './pontoDoMes'

/**
 * Counted back from the current month, which stays reachable too: in 2026-11 the oldest month
 * offered is 2025-11, unless the person started later.
 */
const MESES_PARA_TRAS = 12
const ULTIMO_DIA_DO_MES_PASSADO = 5

/** Nos primeiros dias do mês, o que se quer ver é o que acabou de fechar, se a pessoa já trabalhava aqui. */
export function mesQueSeAbre(hoje: string, desde: Mes): Mes {
  // The slices rely on a zero-padded year-month-day string: '2026-03-05' gives '2026-03' here and
  // '05' for the day below.
  const atual = hoje.slice(0, 7)
  // With desde '2026-01', 2026-03-05 opens February and 2026-03-06 opens March. With desde
  // '2026-03', March opens even on the 5th, since February would come before the person's first
  // month.
  return Number(hoje.slice(8)) <= ULTIMO_DIA_DO_MES_PASSADO && desde < atual ? mesAnterior(atual) : atual
}

function DiasParaOlhar({ dias }: { dias: readonly DiaDoPonto[] }) {
  const { ir } = usePortal()
  // Undefined while there is no set of open types, and then no day gets the button, the same as
  // when this type of request is closed.
  const pode = useTiposAbertos()?.has('ponto_esquecido')
  return (
    <ListaDeDias
      dias={dias}
      acao={({ dia }) =>
        pode && (
          <BotaoDoPortal tipo="link" aoClicar={() => ir(`pedir/ponto_esquecido?dia=${dia}`)}>
            Contar o que houve
          </BotaoDoPortal>
        )
      }
    />
  )
}

function Totais({ totais }: { totais: NonNullable<PontoNoPortal['totais']> }) {
  // Duration in minutes beside its label; the label doubles as the React key, so two rows must not
  // share one.
  const linhas = [
    ['Trabalhadas', totais.trabalhadoMin],
    ['Da sua escala', totais.previstoMin],
    ['Extras', totais.extraMin],
    ['Horas a menos', totais.faltaMin],
  ] as const
  // The term comes before its value in the markup, as a description list requires, and
  // flex-col-reverse puts the number on top for the eye.
  return (
    <dl className="grid grid-cols-2 gap-2 lg:grid-cols-4">
      {linhas.map(([rotulo, minutos]) => (
        <div key={rotulo} className="cartao flex flex-col-reverse rounded-xl p-3">
          <dt className="text-sm text-slate-600">{rotulo}</dt>
          <dd className="text-xl font-semibold text-slate-900 tabular-nums">{duracaoEmHoras(minutos)}</dd>
        </div>
      ))}
    </dl>
  )
}

/**
 * The sign of the balance is told in words and the number is shown without it: -90 reads as the
 * duration of 90 minutes under 'Você está devendo'. Zero falls on the 'Você tem guardado' side.
 * Expiry badges need a positive balance, so someone who owes hours sees none even when vencendo
 * has entries.
 */
function Banco({ saldoMin, ateQuando, vencendo, entenda }: BancoNoPortal) {
  const { hoje } = usePortal()
  return (
    <SecaoDoPortal titulo="Banco de horas">
      <CartaoDoPortal className="flex flex-col items-start gap-2 p-4">
        <p className="text-3xl font-semibold text-slate-900 tabular-nums">{duracaoEmHoras(Math.abs(saldoMin))}</p>
        <p className="text-slate-600">
          {saldoMin < 0 ? 'Você está devendo' : 'Você tem guardado'}, contado até {diaComMes(ateQuando, hoje)}
        </p>
        {(saldoMin > 0 ? vencendo : []).map(({ minutos, ate }) => (
          <SeloDoPortal key={ate} tom="atencao">
            {duracaoEmHoras(minutos)} para usar até {diaComMes(ate, hoje)}
          </SeloDoPortal>
        ))}
        <Entenda {...entenda} />
      </CartaoDoPortal>
    </SecaoDoPortal>
  )
}

/**
 * Both 'novo' and 'lido' lead to the request to check and answer: having opened the document does
 * not count as having answered it.
 */
function Espelho({ situacao, documentoId }: NonNullable<PontoNoPortal['espelho']>) {
  const { ir } = usePortal()
  // Encoding keeps the id within a single path segment, whatever characters it has.
  const abrir = () => ir(`documentos/${encodeURIComponent(documentoId)}`)
  return (
    <SecaoDoPortal titulo="Seu ponto do mês (espelho)">
      <CartaoDoPortal className="flex flex-col items-start gap-2 p-4">
        {situacao === 'respondido' ? (
          <>
            <SeloDoPortal tom="certo">Você já respondeu</SeloDoPortal>
            <BotaoDoPortal tipo="segundo" aoClicar={abrir}>
              Ver o espelho
            </BotaoDoPortal>
          </>
        ) : (
          <>
            <p className="font-semibold text-slate-900">Falta você conferir e responder</p>
            <p className="text-slate-600">O que vale é este papel. Confira.</p>
            <BotaoDoPortal aoClicar={abrir}>Conferir e responder</BotaoDoPortal>
          </>
        )}
      </CartaoDoPortal>
    </SecaoDoPortal>
  )
}

export function PontoDoMes({ d }: { d: PontoNoPortal }) {
  // Closes again whenever the month changes, because TelaDoPonto keys the surrounding block by
  // month and React then mounts this component anew.
  const [todos, setTodos] = useState(false)
  const { totais, aberto, entenda, espelho, dias, banco } = d
  const paraOlhar = dias.filter(({ pedeAtencao }) => pedeAtencao)
  // The bank does not depend on the month's days, so a month without days but with a bank goes on
  // to the full layout, where the days section says there are no records yet.
  if (!dias.length && !banco)
    return <VazioDoPortal titulo="Nada neste mês" texto="As batidas aparecem aqui no mesmo dia." />
  return (
    <>
      {totais && <Totais totais={totais} />}
      {aberto && <AvisoDoPortal>O mês ainda está correndo. Estes números mudam.</AvisoDoPortal>}
      <Entenda {...entenda} />
      {espelho && <Espelho {...espelho} />}
      <SecaoDoPortal titulo="Dias para olhar" contagem={paraOlhar.length}>
        {paraOlhar.length ? (
          <DiasParaOlhar dias={paraOlhar} />
        ) : (
          <p>{dias.length ? 'Nenhum dia com problema neste mês.' : 'Ainda não há batidas neste mês.'}</p>
        )}
      </SecaoDoPortal>
      {dias.length > 0 && (
        <BotaoDoPortal tipo="segundo" className="self-start" aoClicar={() => setTodos(!todos)}>
          {todos ? 'Fechar os dias' : `Ver os ${dias.length} dias`}
        </BotaoDoPortal>
      )}
      {todos && <ListaDeDias dias={dias} />}
      {banco && <Banco {...banco} />}
    </>
  )
}

export function TelaDoPonto() {
  const { hoje } = usePortal()
  const atual = hoje.slice(0, 7)
  const pessoa = usePortalMeu('resumo').dados?.pessoa
  const desde = pessoa?.desde ?? ''
  // Null until an arrow is used. Until then the month is worked out on each render, so it can
  // still move when the person's starting month arrives; after a choice it stays put.
  const [escolhido, setEscolhido] = useState<Mes | null>(null)
  const mes = escolhido ?? mesQueSeAbre(hoje, desde)
  // The later of the two limits wins, since text order is date order here. In 2026-11, a start in
  // 2026-02 gives 2026-02, while a start in 2020-05 gives 2025-11.
  const maisAntigo = [mesAnterior(atual, MESES_PARA_TRAS), desde].sort().at(-1)!
  return (
    <>
      <CabecalhoDaTela titulo="Ponto e banco de horas" voltarPara="" />
      {pessoa?.situacao !== 'desligada' && <p className="text-sm text-slate-600">{ONDE_SE_BATE_O_PONTO}</p>}
      <MudarDeMes mes={mes} mudar={setEscolhido} de={maisAntigo} ate={atual} />
      <EstadoDaParte key={mes} estado={usePortalMeu('ponto', mes)} oQue="o ponto" linhas={6}>
        {d => <PontoDoMes d={d} />}
      </EstadoDaParte>
    </>
  )
}
