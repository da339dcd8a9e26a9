import { memo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { oQueConferir } from '@/noites/pagamentoDaPresenca'
import type { PresencaDeEvento } from '@/noites/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { BotaoDasFotos, type ContaDasFotos } from '../historico/BotaoDasFotos'
import { BarraDeProgresso } from '../noite/BarraDeProgresso'
import { formatarDinheiroDoEvento, type NumerosDoEvento } from '../noite/contasDaNoite'
import type { Escalado, Evento, StatusDoEvento } from '../tipos'
import { type AlertaDoEvento, nomeDoEvento } from './alertas'
import { GESTOS_DO_EVENTO } from './gestos'
import { barrasDoCartao, type NumeroDoCartao, numerosDoCartao, tempoTrabalhado } from './numerosDoCartao'

const COR: Record<NonNullable<NumeroDoCartao['cor']>, string> = {
  verde: 'text-emerald-700',
  ambar: 'text-amber-700',
  vermelho: 'text-red-700',
  indigo: 'text-indigo-700',
}

const TOM_DA_SITUACAO: Record<StatusDoEvento, Tom> = {
  Planejado: 'neutro',
  Confirmado: 'info',
  Encerrado: 'ok',
  Cancelado: 'grave',
}

const horarios = ({ horaChegada, horaInicio, horaFim }: Evento) =>
  [
    horaInicio && `${horaInicio}${horaFim ? ` às ${horaFim}` : ''}`,
    horaChegada && horaChegada !== horaInicio && `chegada às ${horaChegada}`,
  ]
    .filter(Boolean)
    .join(' · ')

function TrocasSemCheckin({ trocas, aoLancar }: { trocas: readonly Escalado[]; aoLancar: (() => void) | null }) {
  return (
    <div className="rounded-md border border-red-200 bg-red-50 p-3 text-sm text-red-900">
      <p className="font-medium">
        🚨 TROCA AUTORIZADA SEM CHECK-IN ({trocas.length}) — está na escala mas NÃO tem presença: fora do pagamento e da
        contagem.
      </p>
      <ul>
        {trocas.map(({ prestadorId, nome, autorizacao }) => (
          <li key={prestadorId}>
            {nome} autorizado por {autorizacao?.nome || '—'} às {horaDoInstante(autorizacao?.em) || '—'}
          </li>
        ))}
      </ul>
      {aoLancar && (
        <Botao variante="escritorio" className="my-1" onClick={aoLancar}>
          Lançar entrada agora
        </Botao>
      )}
      <p className="text-xs">
        Prefira o rosto no tablet (recarregue-o antes). O lançamento daqui pede a HORA em que a pessoa trabalhou e o
        motivo, e fica MARCADO como lançamento da coordenação, com o seu nome — no relatório aparece à parte, nunca como
        batida de rosto.
      </p>
    </div>
  )
}

function Presenca({ presenca: p, veValores }: { presenca: PresencaDeEvento; veValores: boolean }) {
  const justificada = !p.saidaEm && !!p.saidaJustificada
  const situacao = justificada ? 'justificada' : p.saidaEm ? `saiu ${horaDoInstante(p.saidaEm)}` : 'no local'
  const trabalhou = tempoTrabalhado(p.entradaEm, p.saidaEm)
  return (
    <li className="flex items-start gap-3 py-1.5 text-sm">
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 font-medium text-slate-900">
          {p.prestadorNome}
          {p.foraDaEscala && <Selo tom="atencao">extra</Selo>}
          {(p.checkinPorCpf || p.saidaPorCpf) && <Selo tom="atencao">📸 cpf</Selo>}
          {p.cnvVencidaNoCheckin && <Selo tom="grave">CNV vencida</Selo>}
        </p>
        <p className="text-slate-600 tabular-nums">
          {p.funcao} · {horaDoInstante(p.entradaEm)}
          {p.saidaEm && ` → ${horaDoInstante(p.saidaEm)}`}
          {trabalhou && ` (${trabalhou})`}
          {veValores && ` · ${formatarDinheiroDoEvento(p.diariaCentavos)}`}
        </p>
        {oQueConferir(p).map(ponto => (
          <p key={ponto} className="text-amber-800">
            {ponto}
          </p>
        ))}
        {justificada && (
          <p className="text-amber-800">
            saída justificada{p.saidaJustificadaPor && ` por ${p.saidaJustificadaPor}`}: “{p.saidaJustificada}”
          </p>
        )}
      </div>
      <Selo tom={justificada ? 'atencao' : p.saidaEm ? 'neutro' : 'ok'}>{situacao}</Selo>
    </li>
  )
}

interface Props {
  evento: Evento
  numeros: NumerosDoEvento
  alertas: readonly AlertaDoEvento[]
  fotos: ContaDasFotos | undefined
  ator: Ator
  hoje: Dia
  agora: number
  veValores: boolean
  aoAgir: (gesto: string, eventoId: string) => void
}

export const CartaoDoEvento = memo(function CartaoDoEvento(props: Props) {
  const { evento, numeros, alertas, fotos, ator, hoje, agora, veValores, aoAgir } = props
  const nome = nomeDoEvento(evento)
  const gestos = GESTOS_DO_EVENTO.filter(g => g.quando(evento, ator))
  const noMenu = gestos
    .filter(g => !g.principal)
    .map((g): AcaoDoMenu => ({ id: g.id, rotulo: g.rotulo, perigo: g.perigo, aoClicar: () => aoAgir(g.id, evento.id) }))
  const vieram = new Set(numeros.ps.map(p => p.prestadorId))
  const trocas = evento.encerradoEm
    ? []
    : evento.escalados.filter(e => e.substituiuPrestadorId && !vieram.has(e.prestadorId))
  const lanca = gestos.some(g => g.id === 'lancar')
  return (
    <article aria-label={nome} className="cartao flex flex-col gap-3">
      <header className="flex flex-wrap items-start gap-x-3 gap-y-2">
        <div className="min-w-0 flex-1 basis-56 break-words">
          <h3 className="font-medium text-slate-900">{nome}</h3>
          <p className="text-sm text-slate-600 tabular-nums">
            {diaBr(evento.data)}
            {horarios(evento) && ` · ${horarios(evento)}`}
          </p>
        </div>
        <Selo tom={TOM_DA_SITUACAO[evento.status]}>{evento.status}</Selo>
      </header>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2 sm:grid-cols-3">
        {numerosDoCartao(evento, numeros, { hoje, agora, veValores }).map(({ valor, rotulo, cor }) => (
          <div key={rotulo} className="flex flex-col-reverse">
            <dt className="text-xs text-slate-600">{rotulo}</dt>
            <dd className={juntarClasses('text-lg font-semibold tabular-nums', cor && COR[cor])}>{valor}</dd>
          </div>
        ))}
      </dl>
      {(numeros.ps.length > 0 || numeros.escalados > 0) &&
        barrasDoCartao(numeros).map(({ rotulo, texto, pct }) => (
          <div key={rotulo} className="flex flex-col gap-1 text-sm">
            <p className="flex justify-between gap-3">
              <span className="text-slate-600">{rotulo}</span>
              <span className={pct >= 100 ? 'text-emerald-700' : 'text-amber-700'}>{texto}</span>
            </p>
            <BarraDeProgresso pct={pct} cor="amber" />
          </div>
        ))}
      {alertas.map(({ chave, texto, evento: doEvento, gesto }) => (
        <div key={chave} className="flex flex-wrap items-center gap-x-3">
          <AvisoEmLinha>{texto.slice(doEvento.length + 2)}</AvisoEmLinha>
          {gesto && (
            <Botao variante="escritorio" onClick={() => aoAgir(gesto.id, evento.id)}>
              {gesto.rotulo}
            </Botao>
          )}
        </div>
      ))}
      {trocas.length > 0 && (
        <TrocasSemCheckin trocas={trocas} aoLancar={lanca ? () => aoAgir('lancar', evento.id) : null} />
      )}
      {numeros.ps.length > 0 && (
        <details>
          <summary className="alvo flex cursor-pointer items-center text-sm font-medium text-marca-700">
            Presenças ({numeros.ps.length})
          </summary>
          <ul className="divide-y divide-slate-100">
            {numeros.ps.map(p => (
              <Presenca key={p.id} presenca={p} veValores={veValores} />
            ))}
          </ul>
        </details>
      )}
      <footer className="mt-auto flex flex-wrap justify-end gap-2">
        <BotaoDasFotos {...fotos} onClick={() => aoAgir('porta', evento.id)} />
        {gestos
          .filter(g => g.principal)
          .map(({ id, rotulo }) => (
            <Botao
              key={id}
              variante="escritorio"
              aria-label={`${rotulo}: ${nome}, ${diaBr(evento.data)}`}
              onClick={() => aoAgir(id, evento.id)}
            >
              {rotulo}
            </Botao>
          ))}
        {noMenu.length > 0 && <MenuDeAcoes rotuloAcessivel={`Mais ações de ${nome}`} itens={noMenu} />}
      </footer>
    </article>
  )
})
