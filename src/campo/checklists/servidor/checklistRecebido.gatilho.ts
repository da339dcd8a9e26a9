/*
 * Runs on the server when a checklist execution is created, and completes what the phone sent. It
 * settles the place, checks the QR text, opens corrective actions for failed items and brings the
 * signature's client into line. Only then does it warn the central office about a critical failure
 * and, where the checklist goes to the client, send the report. The mail steps come after the
 * transaction so that they work from the corrected place.
 */
import { iguais } from '@nuvem/comum/consulta'
import type { Registro } from '@nuvem/servidor/banco'
import { gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { repetirSePodeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { avisarACentral } from '@/ponto/aparelhos/servidor/avisarACentral'
import { type ExecucaoChecklist, notaDaExecucao } from '../checklistMotor'
import { resumoDaExecucao } from '../resumos'
import { lugarDoChecklist } from './lugarDoChecklist'
import { abrirAcoes } from './planoDeAcao'
import { conferirPlaca } from './provaDaPlaca'
import { lerAssinado, mandarRelatorioAoCliente } from './relatorioAoCliente'

async function avisarDoCritico(
  meios: Meios,
  ambiente: string,
  guardada: Registro<ExecucaoChecklist>,
  causadaPor: string | undefined,
): Promise<void> {
  const execucao = await lerAssinado(meios, `orgs/${ambiente}`, guardada)
  const nota = notaDaExecucao(execucao)
  // Only a failed score raises the warning, so an ordinary execution ends here without a letter.
  if (!nota.reprovado) return
  const onde = execucao.postoNome || execucao.clienteNome || 'sem local'
  const { enderecoPublico } = meios.ajustes
  const posto = guardada.postoId ? await meios.banco.ler(`orgs/${ambiente}/postos/${guardada.postoId}`) : null
  await avisarACentral(
    meios,
    {
      ambiente,
      aviso: 'operacoes.checklist-critico',
      chave: `checklist-critico:${guardada.id}`,
      causadaPor,
      carta: {
        assunto: `Item crítico em "${execucao.checklistNome}" — ${onde}`,
        texto: [
          ...resumoDaExecucao(execucao, nota),
          ...execucao.itens
            .filter(({ critico, resultado }) => critico && resultado === 'nao-conforme')
            .map(({ nome, obs }) => `${nome}: ${obs || 'sem observação'}`),
          ...(enderecoPublico ? [`${enderecoPublico}/app/tarefas`] : []),
        ].join('\n\n'),
      },
    },
    posto,
  )
}

export default gatilho<ExecucaoChecklist>({
  colecao: 'checklists_execucoes',
  // Creation only. The updates made below to the same document would otherwise set the trigger off
  // again.
  quando: ({ antes, depois }) => !antes && !!depois,
  async executar({ ambiente, id, autor, em }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const caminho = `${raiz}/checklists_execucoes/${id}` as const
    // Reads the document as it stands now, since a retry may come long after the event. If it has
    // been deleted there is nothing to do.
    const recebida = await banco.ler(caminho)
    if (!recebida) return
    // O telefone sem sinal pode não saber de quem é o posto, e é pelo cliente que se sabe quem alcança o checklist.
    const lugar = await lugarDoChecklist(meios, raiz, recebida)
    const execucao = { ...recebida, ...lugar }
    const { qrLido, checklistId, funcionarioNome } = execucao
    // Null means no QR was read, and then no verdict is written at all.
    const qrConferencia = qrLido?.texto ? await conferirPlaca(meios, ambiente, checklistId, qrLido.texto) : null
    // The actions, the corrected place and the signature's client are committed together, so none
    // of them can be left pointing at a different client.
    await banco.transacao(async t => {
      await abrirAcoes(t, raiz, execucao, { em: agoraEmISO(), porNome: funcionarioNome })
      const certo = { ...lugar, ...(qrConferencia && { qrConferencia }) }
      // Skips the write when the phone already had everything right.
      if (!iguais({ ...recebida, ...certo }, recebida)) t.atualizar(caminho, certo)
      // A assinatura lê-a quem lê o checklist.
      const assinatura = await t.ler(`${raiz}/checklists_assinaturas/${id}`)
      const { clienteId } = lugar
      if (assinatura && assinatura.clienteId !== clienteId)
        t.atualizar(`${raiz}/checklists_assinaturas/${id}`, { clienteId })
    })
    // Comes before the returns below, because a critical failure matters to the central office
    // even when no report goes to the client.
    await avisarDoCritico(meios, ambiente, execucao, autor?.uid)
    // O da visita vai no relatório dela.
    if (!execucao.aoCliente || execucao.visitaExecId || execucao.relatorio?.enviadoEm) return
    // Ao cliente que o posto já não tem, só por mão de alguém: o dia veio do telefone.
    const { clienteId: deHoje } = await lugarDoChecklist(meios, raiz, { ...recebida, data: hoje() })
    // If a post passed from c1 to c2 two days ago, a late checklist from before then belongs to c1
    // while today's answer is c2, so nothing is sent automatically.
    if (deHoje !== execucao.clienteId) return
    const { desfecho } = await mandarRelatorioAoCliente(meios, ambiente, execucao, {
      chave: `relatorio-do-checklist:${id}`,
      causadaPor: autor?.uid,
    })
    // A retry runs the whole trigger again. The enviadoEm check and the key built from the
    // execution id tie those attempts to one report.
    if (!desfecho.ok) repetirSePodeIrMaisTarde(desfecho.motivo, em)
  },
})
