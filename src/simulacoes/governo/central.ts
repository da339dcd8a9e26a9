import { onTestFinished, vi } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { SITUACOES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import { prazosDoDp } from '@/cadastro/prazos/prazosDoDp'
import type { Dia } from '@/data/calendario/dias'
import { updateItem } from '@/data/gravacao/itens'
import { atualizarJornada, conferirJornadas, faltamAsHoras } from '@/escalas/conferir/jornadaDoContrato'
import type { LotacaoGravada } from '@/escalas/lotar/gravarLotacao'
import { type GrupoDeEventos, resumoDoPedeAcao } from '@/esocial/central/mensagens'
import { pedidoDaAcao } from '@/esocial/confirmacao/pedidoDaAcao'
import { certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import type { EventoEsocial } from '@/esocial/tipos'
import { type Casa, EMPRESA } from '../salarios/escritorio'
import { CNPJ, FILIAL } from './empresa'

/* Quem cuida do eSocial: aprova o que "Pede ação" mostra, e confirma a jornada que a troca de escala propõe. */

const INTEIRO = 'Maria Souza Lima'
const TABELAS = ['S-1005', 'S-1020']

export function abrirCentral(casa: Casa) {
  const { banco, raiz, servidor } = casa
  const pedir = async (pedido: { acao: string; [campo: string]: unknown }) => {
    await pedirAoEsocial(pedido)
    await servidor.gatilhos.esperar()
  }
  const abertos = () =>
    banco.buscar<EventoEsocial>(`${raiz}/esocial_eventos`, { filtros: [['situacao', 'in', [...SITUACOES_EM_ABERTO]]] })
  const confirmar = async (acao: string, eventos: readonly EventoEsocial[]) => {
    for (const pedido of eventos.length ? pedidoDaAcao(acao, eventos).pedido('') : []) await pedir({ ...pedido })
  }

  const gravadas: LotacaoGravada[] = []
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.stubGlobal('dispatchEvent', ({ detail }: CustomEvent<LotacaoGravada[]>) => void gravadas.push(...detail))

  async function atualizarAsJornadas() {
    const { aAtualizar } = await conferirJornadas(gravadas.splice(0))
    for (const jornada of aAtualizar) {
      const proposta = {
        ...jornada.proposta,
        ...(faltamAsHoras(jornada) && { qtdHrsSem: jornada.horasDaEscala ?? 44 }),
      }
      const recusa = await atualizarJornada({ ...jornada, proposta })
      if (recusa) throw new Error(`${jornada.nome}: ${recusa}`)
    }
    await servidor.gatilhos.esperar()
  }

  /** O governo não aceita nomes abreviados: escreve-se na ficha o nome inteiro, e manda-se outra vez. */
  async function corrigir({ ondeCorrigir, eventos }: GrupoDeEventos) {
    if (ondeCorrigir?.tela !== 'funcionarios' || ondeCorrigir.campo !== 'nome') return
    for (const { referencia } of eventos)
      await updateItem('funcionarios', referencia!.funcionarioId!, { nome: INTEIRO })
    await servidor.gatilhos.esperar()
    await confirmar('reenviar', eventos)
  }

  async function pedeAcao() {
    const { rejeitados, rascunhos, passageiras } = resumoDoPedeAcao(await abertos())
    for (const grupo of rejeitados) await corrigir(grupo)
    await confirmar('tentarAgora', passageiras)
    await confirmar('aprovar', rascunhos)
  }

  return {
    /** As rotinas correm sempre; a jornada pergunta-se ao trocar a escala, e o resto espera por quem abra a Central. */
    async manha(abre: boolean) {
      await casa.rotina('eventosPorGerar')
      await casa.rotina('chamarAFilaDoEsocial')
      await atualizarAsJornadas()
      if (abre) await pedeAcao()
    },

    /** O certificado, as tabelas e, "Em lote", as admissões de quem já trabalhava na empresa. */
    async ligar(pessoas: readonly string[]) {
      for (const empresaId of [EMPRESA, FILIAL.id]) {
        await pedir({ acao: 'enviarCertificado', empresaId, ...certificadoDeTeste(CNPJ) })
        await pedir({ acao: 'montarDoPadrao', empresaId })
        for (const codigo of empresaId === EMPRESA ? ['S-1000', ...TABELAS] : TABELAS)
          await pedir({ acao: 'gerar', codigo, empresaId })
      }
      await pedeAcao()
      for (const funcionarioId of pessoas) {
        const referencia = { tipo: 'pessoa', funcionarioId }
        await pedir({ acao: 'gerar', codigo: 'S-2200', empresaId: EMPRESA, referencia })
      }
      await pedeAcao()
    },

    /** Da matriz à filial, no painel da transferência. */
    passarAFilial: (funcionarioId: string, ultimoDiaNaOrigem: Dia) =>
      pedir({
        ...{ acao: 'transferir', funcionarioId, empresaId: EMPRESA },
        empresaDestinoId: FILIAL.id,
        ultimoDiaNaOrigem,
      }),

    /** As pessoas de quem "Prazos do DP" diz que o governo ainda espera alguma coisa. */
    async prazos() {
      const { prazos } = await prazosDoDp()
      return new Map(
        prazos.flatMap(({ tipo, pessoaId, frase }) =>
          tipo.startsWith('esocial') && pessoaId ? [[pessoaId, frase]] : [],
        ),
      )
    },
  }
}
