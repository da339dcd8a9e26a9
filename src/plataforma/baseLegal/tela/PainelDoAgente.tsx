/*
 * Shows the agent that reads the sources and lets the user adjust it. The props seed two local
 * drafts, the daily switch and the token ceilings, and nothing leaves the component until Guardar
 * sends both in one call and aoMudar tells the parent. The other button sends nothing of these
 * drafts: it only asks for a reading to start. Both go through the same useGravacao, so one
 * gravando flag disables the two buttons together. Below them come the past executions, which
 * unfold to the pages with news.
 */
import { useState } from 'react'
import { situacoesDaExecucao, tetosDoAgente } from '@/contador/valores/agente'
import { dataHoraBr, quantidadeComNome } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mudarAgente } from '../chamadas'
import type { ExecucaoDoAgente } from '../leitura'
import type { BaseFiscalLida } from './useBaseFiscal'

/**
 * Kept as text and not as numbers, so that a blank field stays distinct from a zero while someone
 * types; guardar does the conversion.
 */
type Tetos = Record<(typeof tetosDoAgente)[number], string>

const ROTULOS_DOS_TETOS: Tetos = {
  entradaPorExecucao: 'Lê por execução',
  saidaPorExecucao: 'Escreve por execução',
  entradaPorDia: 'Lê por dia',
  saidaPorDia: 'Escreve por dia',
  entradaPorFonte: 'Lê por fonte',
}

function Execucao({ execucao: { criadaEm, fontes } }: { execucao: ExecucaoDoAgente }) {
  // Unchanged pages count in the total but are not listed. With 12 pages, 10 of them
  // 'sem_mudanca', the summary says 12 read and 2 com novidade, and two links unfold. Every other
  // situacao counts as news.
  const comNovidade = fontes.filter(({ situacao }) => situacao !== 'sem_mudanca')
  return (
    <details className="py-1.5">
      <summary className="cursor-pointer">
        {dataHoraBr(criadaEm)} — {quantidadeComNome(fontes.length, 'página lida', 'páginas lidas')},{' '}
        {comNovidade.length} com novidade
      </summary>
      <ul className="mt-1 flex flex-col gap-1 pl-4 text-xs text-slate-600">
        {comNovidade.map(({ url, situacao, detalhe }) => (
          <li key={url}>
            <a href={url} target="_blank" rel="noreferrer" className="break-all text-marca-700 underline">
              {url}
            </a>{' '}
            {situacoesDaExecucao[situacao]}
            {detalhe && ` — ${detalhe}`}
          </li>
        ))}
      </ul>
    </details>
  )
}

interface Props {
  /**
   * The parent must render this panel only once agente has been read, since it is null in
   * BaseFiscalLida before that and after a failed read.
   */
  agente: NonNullable<BaseFiscalLida['agente']>
  /**
   * The errors come along with the list so that an execucoes left empty by a failed read is not
   * announced as an agent that has never read.
   */
  lida: Pick<BaseFiscalLida, 'execucoes' | 'erros'>
  aoMudar: () => void
}

export function PainelDoAgente({ agente, lida: { execucoes, erros }, aoMudar }: Props) {
  // Taken from the props on mount only: a reload that brings another value does not move the
  // switch, nor the ceilings below, while the panel stays mounted.
  const [ligado, setLigado] = useState(agente.agendamentoLigado)
  const [tetos, setTetos] = useState(
    () => Object.fromEntries(tetosDoAgente.map(nome => [nome, String(agente.tetos?.[nome] ?? '')])) as Tetos,
  )
  const { gravar, gravando } = useGravacao()
  const guardar = () =>
    gravar(async () => {
      // Blank ceilings are dropped, because Number('') would send them as 0. A typed '0' is a
      // non-empty string and does go out as 0. With '200000' in entradaPorDia and the rest blank,
      // the call carries only { entradaPorDia: 200000 }.
      const preenchidos = tetosDoAgente.filter(nome => tetos[nome]).map(nome => [nome, Number(tetos[nome])])
      await mudarAgente({ acao: 'ajustar', agendamentoLigado: ligado, tetos: Object.fromEntries(preenchidos) })
      // Comes after the await, so a refused call throws first and the parent is not told of a
      // change that did not happen.
      aoMudar()
      return 'Agente ajustado.'
    }, 'ajustar o agente')
  const lerJa = () =>
    gravar(async () => {
      // This resolves when the reading has begun, not when it ends, so the message asks for a
      // later refresh and aoMudar is not called.
      await mudarAgente({ acao: 'ler' })
      return 'O agente começou a ler as fontes. Toque em “Atualizar” daqui a alguns minutos.'
    }, 'ler as fontes')

  return (
    <Cartao>
      <CartaoTitulo
        acoes={
          <Botao variante="escritorio" disabled={gravando} onClick={lerJa}>
            Ler as fontes agora
          </Botao>
        }
      >
        O agente que lê as fontes
      </CartaoTitulo>
      {!agente.comModelo && (
        <NotaDoFormulario>
          Sem o modelo de linguagem (ajustes IA_CHAVE e IA_MODELO do servidor), ele só diz que páginas mudaram.
        </NotaDoFormulario>
      )}
      <LinhaDeMarcar
        checked={ligado}
        aoMudar={setLigado}
        detalhe="Nada do que ele lê entra nas contas sem você publicar."
      >
        Ler todo dia, às 5h30
      </LinhaDeMarcar>
      <details>
        <summary className="cursor-pointer py-1 text-sm text-slate-700">Limites de consumo</summary>
        <GradeDoFormulario minimo="10rem" className="mt-2">
          {tetosDoAgente.map(nome => (
            <CampoForm key={nome} label={ROTULOS_DOS_TETOS[nome]} hint="Em tokens; em branco, o de sempre.">
              <CampoTexto
                inputMode="numeric"
                value={tetos[nome]}
                aoMudar={texto => setTetos({ ...tetos, [nome]: texto.replace(/\D/g, '').slice(0, 9) })}
              />
            </CampoForm>
          ))}
        </GradeDoFormulario>
      </details>
      <Botao variante="secundario" className="mt-3" disabled={gravando} onClick={guardar}>
        Guardar
      </Botao>
      <div className="mt-4 border-t border-slate-200 pt-2 text-sm">
        {execucoes.length === 0 && !erros.execucoes && <MensagemVazia message="Ainda não leu nenhuma vez." />}
        {execucoes.map(execucao => (
          <Execucao key={execucao.id} execucao={execucao} />
        ))}
      </div>
    </Cartao>
  )
}
