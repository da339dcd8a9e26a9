import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { SITUACAO_DESLIGADO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { COLECAO_RESCISOES, type Rescisao } from '../rescisaoConfirmada'
import { type MesaDaSaida, mudarRegistro, tirarDaEscalaEDoRelogio } from './escalaERelogio'

async function concluir(mesa: MesaDaSaida, id: string): Promise<void> {
  const { t, raiz, funcionarioId } = mesa
  const rescisao = await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${id}`)
  const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)
  if (!rescisao?.aConcluir || ficha?.rescisaoId !== id) return
  const desligados = await tirarDaEscalaEDoRelogio(mesa, rescisao.desligados)
  mudarRegistro(mesa, 'funcionarios', ficha, { status: SITUACAO_DESLIGADO })
  mudarRegistro(mesa, COLECAO_RESCISOES, rescisao, { aConcluir: false, desligados })
}

/** Depois das oito: quem fez o último plantão à noite ainda bate a saída de manhã. */
export default rotinaPorAmbiente({
  quando: '30 8 * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const marcadas = await banco.buscar<Rescisao>(`${raiz}/${COLECAO_RESCISOES}`, {
      filtros: [['aConcluir', '==', true]],
    })
    for (const { id, funcionarioId, dtDeslig } of marcadas)
      if (dtDeslig < hoje()) await banco.transacao(t => concluir({ t, raiz, funcionarioId }, id))
  },
})
