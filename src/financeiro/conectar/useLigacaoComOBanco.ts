/*
 * Holds the screen state of bank connections and runs the calls that connect, synchronise and
 * disconnect. Connecting goes from opening the window to registering the item, which leaves a
 * LigacaoPendente in pendente; aoLigar then closes it and fetches the first statement. Work on an
 * existing connection passes through naConexao, which keeps its id in ocupadas meanwhile. Failures
 * become notices instead of reaching the caller.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ContaFinanceira } from '../contas/tipos'
import { bancoConectar, bancoDesconectar, bancoRegistrarItem, bancoSincronizar } from './chamadas'
import type { ConexaoBancaria, LigacaoPendente } from './tipos'

const NAO_CONFIGURADO =
  'O Open Finance não está configurado neste ambiente: faltam as credenciais do agregador, que são de quem opera a plataforma. Enquanto isso, importe o arquivo OFX na Conciliação bancária.'

const autorizarNoEnsaio = () =>
  pedirConfirmacao({
    titulo: 'Autorizar o Banco de Ensaio?',
    tom: 'info',
    mensagem:
      'Na demonstração nenhum banco de verdade é chamado: as contas, os saldos e os lançamentos são inventados.',
    confirmar: 'Autorizar',
  })

const confirmarODesligamento = (conexao: ConexaoBancaria, contas: readonly ContaFinanceira[]) => {
  const { id, instituicao, ultimaSincronizacaoEm } = conexao
  // The names come from the accounts' own conexaoId, the same field the server uses to find which
  // ones to release.
  const ligadas = contas.filter(({ conexaoId }) => conexaoId === id).map(({ apelido }) => apelido)
  return pedirConfirmacao({
    titulo: `Desligar o ${instituicao.nome}?`,
    tom: 'perigo',
    mensagem:
      'O extrato para de chegar sozinho: a partir de agora a conciliação volta a depender do arquivo OFX baixado no internet banking.\n\nNada do que já entrou é apagado — os lançamentos e a conciliação continuam onde estão.',
    detalhes: [
      { rotulo: 'Banco', valor: instituicao.nome },
      { rotulo: 'Contas do sistema ligadas', valor: ligadas.join(', ') || 'nenhuma' },
      ...(ultimaSincronizacaoEm
        ? [{ rotulo: 'Último extrato buscado', valor: dataHoraBr(ultimaSincronizacaoEm) }]
        : []),
    ],
    aviso: 'Para voltar, é preciso autorizar tudo de novo no banco.',
    confirmar: 'Desligar o banco',
    cancelar: 'Manter ligado',
  })
}

export function useLigacaoComOBanco(contas: readonly ContaFinanceira[]) {
  const notificar = useToast()
  const [etapa, setEtapa] = useState<'abrindo' | 'registrando' | null>(null)
  const [impedimento, setImpedimento] = useState('')
  const [pendente, setPendente] = useState<LigacaoPendente | null>(null)
  const [ocupadas, setOcupadas] = useState<readonly string[]>([])
  // Takes the phrase first and returns the rejection handler, so each call can say what failed
  // before the reason.
  const falhou = (frase: string) => (erro: unknown) => notificar(`${frase} ${motivoDoErro(erro)}.`, 'error')

  async function abrirAJanela(conexaoId?: string) {
    const janela = await bancoConectar({ conexaoId })
    // Both obstacles end the attempt without an error: the text stays in impedimento until the
    // next conectar clears it.
    if (!janela.configurado) return setImpedimento(NAO_CONFIGURADO)
    if (!janela.ensaio) return setImpedimento('A janela do banco não abriu aqui: a do agregador não está instalada.')
    if (!(await autorizarNoEnsaio())) return
    setEtapa('registrando')
    // In the rehearsal bank the password is itself the itemId. On a renewal it is the existing
    // one, so the same connection is updated. The failure handler sits in this then, so conectar's
    // catch does not replace its phrase with the one about opening the window.
    await bancoRegistrarItem({ itemId: janela.accessToken }).then(
      setPendente,
      falhou('O banco autorizou, mas não consegui registrar a ligação:'),
    )
  }

  async function conectar(conexaoId?: string) {
    setEtapa('abrindo')
    setImpedimento('')
    await abrirAJanela(conexaoId).catch(falhou('Não consegui falar com o servidor para abrir o banco.'))
    // Reached after success, refusal or failure, since the catch above absorbs the rejection;
    // otherwise the screen would stay in a stage.
    setEtapa(null)
  }

  // The work is already running when it arrives as a promise. Its rejection becomes a notice, so
  // the id leaves ocupadas either way. The updates start from the current list because several
  // connections can be busy at once.
  async function naConexao(id: string, trabalho: Promise<string>, seFalhar: string) {
    setOcupadas(atuais => [...atuais, id])
    await trabalho.then(notificar, falhou(seFalhar))
    setOcupadas(atuais => atuais.filter(outra => outra !== id))
  }

  const extratoRecebido = (resumo: string) =>
    `Extrato recebido: ${resumo}. Já dá para conciliar em Conciliação Bancária.`

  const sincronizar = (conexaoId: string) =>
    naConexao(
      conexaoId,
      bancoSincronizar({ conexaoId }).then(({ novas, resumo }) =>
        novas ? extratoRecebido(resumo) : 'Nada de novo no banco desde a última busca.',
      ),
      'O extrato não veio agora:',
    )

  // quantas is the number of accounts linked. With zero there is nothing to fetch, and the
  // connection stays for later. Otherwise the search starts without being awaited, which is fine
  // because naConexao handles its failure.
  function aoLigar({ conexaoId, instituicao }: LigacaoPendente, quantas: number) {
    setPendente(null)
    if (!quantas) return notificar('Nenhuma conta ligada. Dá para voltar aqui e ligar depois.')
    notificar(`${quantas} conta(s) do ${instituicao.nome} ligadas — buscando o extrato…`)
    void naConexao(
      conexaoId,
      bancoSincronizar({ conexaoId }).then(({ novas, resumo }) =>
        novas
          ? extratoRecebido(resumo)
          : `Ligado, mas o banco não devolveu lançamento nenhum ainda (${resumo}). Em banco de teste isso é normal nos primeiros minutos — use "Sincronizar agora" daqui a pouco.`,
      ),
      'As contas ficaram ligadas, mas o extrato não veio agora:',
    )
  }

  // A refusal in the confirmation ends here, before any call. The bank's name is taken from the
  // connection received, so the notice does not depend on the record that the server deletes.
  async function desligar(conexao: ConexaoBancaria) {
    if (!(await confirmarODesligamento(conexao, contas))) return
    const feito = `${conexao.instituicao.nome} desligado — o extrato volta a ser pelo arquivo OFX.`
    await naConexao(
      conexao.id,
      bancoDesconectar({ conexaoId: conexao.id }).then(() => feito),
      'Não consegui desligar:',
    )
  }

  return { etapa, impedimento, pendente, ocupadas, conectar, sincronizar, aoLigar, desligar }
}
