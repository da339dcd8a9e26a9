/*
 * Opens a saved reconciliation by its id and puts it in the working panel. useSessao brings the
 * session, batches and rows; the statement is rebuilt from the first two, and the titles are
 * looked up with the session and its company. Presence and the automatic check are fed from the
 * same data. Closing with pending rows asks for a reason and goes through the same executar that
 * the panel receives for its own actions.
 */
import { useEffect, useMemo } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { extratoDaSessao } from '../casar/lerOfx'
import { MENOR_MOTIVO } from '../casar/linha'
import { RecusaDaConciliacao } from '../casar/recusa'
import { servicoDeConciliacao } from '../casar/servicoDeConciliacao'
import type { SessaoDeConciliacao } from '../casar/tipos'
import { useConferenciaAutomatica, usePresenca, useSessao } from '../casar/useSessao'
import { useTitulos } from '../casar/useTitulos'
import { ESTADOS_DA_CONCILIACAO } from './andamento'
import { PainelDoExtrato } from './PainelDoExtrato'
import { PresencaNaConciliacao } from './PresencaNaConciliacao'
import type { Conciliacao } from './useConciliacao'
import { useUmaAcaoPorVez } from './useUmaAcaoPorVez'

const pedirOMotivo = ({ pendentes }: SessaoDeConciliacao) =>
  pedirTexto({
    titulo: `Encerrar com ${pluralizar(pendentes, 'linha pendente', 'linhas pendentes')}?`,
    tom: 'atencao',
    mensagem:
      'O que já foi conciliado continua valendo. As linhas pendentes saem da fila, e esta conciliação não se reabre.',
    rotulo: 'Por que encerrar? (fica registrado)',
    minimo: MENOR_MOTIVO,
    maximo: 200,
    confirmar: 'Encerrar a conciliação',
  })

export function ConciliacaoSalva({ id, tela }: { id: string; tela: Conciliacao }) {
  const notificar = useToast()
  const { sessao, lotes, linhas, carregando, erro } = useSessao(id)
  const conta = tela.contas.find(uma => uma.id === sessao?.contaId)
  // If the account isn't among tela.contas, the company stored in the session is used instead, so
  // the titles can still be looked up.
  const titulos = useTitulos(sessao, (conta ?? sessao)?.empresaId)
  const { ocupado, executar } = useUmaAcaoPorVez()
  const extrato = useMemo(() => sessao && extratoDaSessao(sessao, lotes), [sessao, lotes])
  usePresenca(sessao)
  useConferenciaAutomatica({ sessao, lotes, titulos, conta })
  // A faixa da importação conta linhas pendentes.
  useEffect(() => {
    // The effect has no dependency list and so runs after each render; testing faixas.length keeps
    // it from calling avisar() when there is no banner to deal with.
    if (sessao?.estado === 'concluida' && tela.faixas.length) tela.avisar()
  })

  // These returns come after the hooks, which must run in the same order on every render. A
  // missing session is tested after loading, so one still being read isn't reported as gone.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a conciliação')} />
  if (carregando) return <Esqueleto linhas={6} altura="h-16" />
  if (!sessao || !extrato) return <Aviso>Esta conciliação não existe mais.</Aviso>

  // Takes the session as an argument because the null check above doesn't narrow sessao inside a
  // hoisted function.
  async function encerrarConciliacao(aberta: SessaoDeConciliacao) {
    const motivo = await pedirOMotivo(aberta)
    // null means the question was dismissed, and nothing is sent.
    if (motivo === null) return
    // Both handlers go to one then, so a failure inside the success handler isn't announced as a
    // failed closing. A RecusaDaConciliacao has its message shown as it is; other errors are
    // wrapped in "Não consegui encerrar".
    await executar('encerrar', () =>
      servicoDeConciliacao.encerrar({ sessaoId: id, motivo }).then(
        () => {
          tela.avisar()
          notificar('Conciliação encerrada — o motivo ficou registrado com o seu nome.')
        },
        falha =>
          notificar(
            falha instanceof RecusaDaConciliacao ? falha.message : `Não consegui encerrar: ${motivoDoErro(falha)}.`,
            'error',
          ),
      ),
    )
  }

  const { estado, encerrada } = sessao
  // A session in 'concluida' isn't read-only for whoever has ator; 'encerrada' locks it for
  // everyone.
  const somenteLeitura = !tela.ator || estado === 'encerrada'
  return (
    <PainelDoExtrato
      trabalho={{
        conta,
        contas: tela.oferecidas,
        extrato,
        sessao,
        lotes,
        linhas,
        titulos,
        somenteLeitura,
        ocupado,
        executar,
      }}
      titulo={sessao.contaApelido}
      origem={ESTADOS_DA_CONCILIACAO[estado]}
      acoes={
        <>
          <PresencaNaConciliacao sessao={sessao} />
          {estado === 'aberta' && tela.ator && (
            <Botao variante="escritorio" disabled={!!ocupado} onClick={() => encerrarConciliacao(sessao)}>
              Encerrar com pendências
            </Botao>
          )}
        </>
      }
    >
      {encerrada && (
        <Aviso gravidade="info">
          Encerrada por {encerrada.porNome} em {dataHoraBrAs(encerrada.em)}: {encerrada.motivo}
        </Aviso>
      )}
    </PainelDoExtrato>
  )
}
