import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { semAsEmDobro } from '@/rondas/acompanhar/semAsEmDobro'
import { useRondasComAsDeAntes } from '@/rondas/programar/useRondasComAsDeAntes'
import type { Ronda } from '@/rondas/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { PercursoDaVolta } from './PercursoDaVolta'
import { comoSeIdentificou, horasDe } from './quemFez'
import type { RondasDoCliente } from './RondasDeAgora'
import { SinalDeEstado, type TomDoEstado } from './SinalDeEstado'

const ESTADOS: Readonly<Record<string, { tom: TomDoEstado; rotulo: string }>> = {
  concluida: { tom: 'ok', rotulo: 'Concluída' },
  em_andamento: { tom: 'vivo', rotulo: 'Ao vivo' },
}
const INCOMPLETA = { tom: 'critico', rotulo: 'Incompleta' } as const

/** Cada ronda que se fez, da mais nova para a mais antiga. */
export function HistoricoDasRondas({ clienteId, postoId, periodo, agora }: Omit<RondasDoCliente, 'rondas'>) {
  const { data: rondas } = useRondasComAsDeAntes()
  const { data, carregando, erro } = useCollection(
    periodoValido(periodo) ? 'rondas_sem_trilha' : semColecao,
    onde('clienteId', '==', clienteId),
    onde('data', '>=', periodo.de),
    onde('data', '<=', periodo.ate),
  )
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas feitas')} />
  if (carregando) return <Esqueleto linhas={6} altura="h-16" />
  const voltas = semAsEmDobro(data, rondas)
    .filter(volta => !postoId || volta.postoId === postoId)
    .sort((a, b) => (a.iniciadaEm < b.iniciadaEm ? 1 : -1))
  if (!voltas.length) return <Vazio titulo="Nenhuma ronda neste período" />
  const porId = mapaPorId(rondas)
  return (
    <section aria-label="Rondas do período" className="cartao py-0">
      <ListaLonga itens={voltas} idDe={({ id }) => id} alturaDoItem={84} porBloco={12}>
        {volta => <LinhaDaVolta volta={volta} ronda={porId.get(volta.rondaId)} agora={agora} />}
      </ListaLonga>
    </section>
  )
}

function LinhaDaVolta({ volta, ronda, agora }: { volta: RondaSemTrilha; ronda: Ronda | undefined; agora: number }) {
  const [aberta, setAberta] = useState(false)
  const { rondaNome, data, iniciadaEm, finalizadaEm, funcionarioNome, autenticacao, justificativa } = volta
  const { status, passagens, totalCheckpoints } = volta
  const { tom, rotulo } = ESTADOS[status] ?? INCOMPLETA
  const comFita = ronda && (ronda.checkpoints.length > 0 || aberta) && (aberta || status !== 'concluida')
  return (
    <div className="flex flex-col gap-2 border-t border-slate-100 py-3 text-sm">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <div className="min-w-0 flex-1 basis-60">
          <p className="font-medium text-slate-900">{rondaNome}</p>
          <p className="text-slate-600 tabular-nums">
            {[diaBr(data), horasDe(iniciadaEm, finalizadaEm), funcionarioNome].filter(Boolean).join(' · ')}
            {comoSeIdentificou(autenticacao, { facial: 'rosto conferido', rubrica: 'rubrica' })}
          </p>
          {justificativa && <p className="text-slate-700">{justificativa}</p>}
        </div>
        {totalCheckpoints > 0 && (
          <span className="text-slate-600 tabular-nums">
            {passagens?.length ?? 0}/{totalCheckpoints} pontos
          </span>
        )}
        <SinalDeEstado tom={tom} pulsa={tom === 'vivo'}>
          {rotulo}
        </SinalDeEstado>
        {ronda && (
          <Botao
            variante="secundario"
            aria-expanded={aberta}
            aria-label={`${aberta ? 'Fechar' : 'Percurso'}: ${rondaNome}, ${horasDe(iniciadaEm, finalizadaEm)}`}
            onClick={() => setAberta(!aberta)}
          >
            {aberta ? 'Fechar' : 'Percurso'}
          </Botao>
        )}
      </div>
      {comFita && <PercursoDaVolta volta={volta} ronda={ronda} agora={agora} inteira={aberta} />}
    </div>
  )
}
