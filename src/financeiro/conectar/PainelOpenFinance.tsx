/*
 * Shows the bank connections with their health and offers the actions to connect, synchronize,
 * reconnect and disconnect. Connections and system accounts are read separately: the first feed
 * the list, while the second must be loaded without error before any action button appears.
 * useLigacaoComOBanco holds the progress of these actions, and when it yields a pending link the
 * panel opens the window for choosing accounts, whose result returns through aoLigar.
 */
import { Landmark, RefreshCw, Unplug } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useContas } from '../contas/useContas'
import { lancaDespesas } from '../direitos'
import { saudeDaConexao, textoDaConexao } from './conexao'
import { JanelaDeLigarContas } from './JanelaDeLigarContas'
import type { ConexaoBancaria } from './tipos'
import { useLigacaoComOBanco } from './useLigacaoComOBanco'

/**
 * Translates the tone of a connection into the one Selo expects. `as const` keeps the literal
 * types, which would otherwise widen to string.
 */
const TONS = { bom: 'ok', atencao: 'atencao', ruim: 'grave' } as const

/**
 * Draws one connection's name, status and health. semNovidade brings its own leading dash, so it
 * follows extrato without a separator, and an empty vencimento leaves the warning out.
 */
function SaudeDaConexao({ conexao }: { conexao: ConexaoBancaria }) {
  const { texto, tom } = textoDaConexao(conexao)
  // Today's date is passed in because the texts count days. On 2024-03-10, a last fetch on 6 March
  // gives " — 4 dias sem novidade", and a consent ending on 9 April is announced as 30 days away.
  const { extrato, semNovidade, contas, vencimento } = saudeDaConexao(conexao, hoje())
  return (
    <div className="min-w-0 flex-1 basis-72">
      <p className="flex flex-wrap items-center gap-2 text-sm font-medium text-slate-900">
        {conexao.instituicao.nome}
        <Selo quebra tom={TONS[tom]}>
          {texto}
        </Selo>
      </p>
      <p className="mt-1 text-xs text-slate-600">
        {extrato}
        <span className="font-medium text-amber-800">{semNovidade}</span> · {contas}
      </p>
      {vencimento && <AvisoEmLinha>{vencimento}</AvisoEmLinha>}
    </div>
  )
}

export function PainelOpenFinance() {
  const { ator } = useAuth()
  const { contas, carregando, erro } = useContas()
  // Renamed so that the two readings stay apart: carregando and erro concern the accounts and
  // control the buttons, while lendo and falha concern the connections and control the messages.
  const { data: conexoes, carregando: lendo, erro: falha } = useCollection('bancos_conexoes')
  // etapa belongs to the connecting flow and disables connecting and reconnecting everywhere.
  // ocupadas lists connection ids, so synchronizing one bank leaves the buttons of the others
  // usable.
  const { etapa, impedimento, pendente, ocupadas, conectar, sincronizar, aoLigar, desligar } =
    useLigacaoComOBanco(contas)
  // Sem ver as contas que já existem, cada uma do banco viraria outra.
  const mexe = !!ator && lancaDespesas(ator) && !carregando && !erro
  // The empty text needs no connections, no read in progress and no failure, so a failed read is
  // not presented as having no bank. conectar receives an id only when reconnecting, and the arrow
  // around the plain call keeps the click event from being taken for one. Users who may not act
  // still see the list and its health.
  return (
    <Cartao>
      <CartaoTitulo
        acoes={
          mexe && (
            <Botao
              variante="secundario"
              icone={<Landmark aria-hidden size={16} />}
              disabled={!!etapa}
              onClick={() => conectar()}
            >
              {etapa === 'registrando' ? 'Registrando a ligação…' : 'Conectar um banco'}
            </Botao>
          )
        }
      >
        Extrato automático (Open Finance)
      </CartaoTitulo>
      {!conexoes.length && !lendo && !falha && (
        <p className="text-sm text-slate-600">
          Nenhum banco ligado. Com a autorização do banco, o extrato e o saldo chegam todo dia, sem baixar arquivo.
        </p>
      )}
      <ul className="divide-y divide-slate-200">
        {conexoes.map(conexao => (
          <li key={conexao.id} className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3 last:pb-0">
            <SaudeDaConexao conexao={conexao} />
            {mexe && (
              <div className="flex items-center gap-2">
                <Botao
                  variante="escritorio"
                  title="Buscar o extrato agora"
                  icone={<RefreshCw aria-hidden size={14} />}
                  disabled={ocupadas.includes(conexao.id)}
                  onClick={() => sincronizar(conexao.id)}
                >
                  Sincronizar agora
                </Botao>
                <Botao
                  variante="escritorio"
                  title="Autorizar de novo no banco"
                  disabled={!!etapa}
                  onClick={() => conectar(conexao.id)}
                >
                  Reconectar
                </Botao>
                <BotaoIcone
                  title="Desligar este banco"
                  disabled={ocupadas.includes(conexao.id)}
                  onClick={() => desligar(conexao)}
                >
                  <Unplug aria-hidden size={16} />
                </BotaoIcone>
              </div>
            )}
          </li>
        ))}
      </ul>
      {falha && <ErroComTentar className="mt-3" mensagem={mensagemDeErro(falha, 'ler os bancos ligados')} />}
      {impedimento && (
        <Aviso papel="status" className="mt-3">
          {impedimento}
        </Aviso>
      )}
      {pendente && (
        <JanelaDeLigarContas pendente={pendente} contas={contas} aoTerminar={quantas => aoLigar(pendente, quantas)} />
      )}
    </Cartao>
  )
}
