/*
 * Goes again through the events an organisation still owes and tries to produce each one. The
 * pending entries are read once, and each gets a desk of its own from naMesaDoServidor, where
 * refazer picks the follow-up by event code, employee and reference. What that follow-up writes on
 * the desk then decides whether the entry stays on the list or is deleted.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { emFatias } from '@/data/trabalho/emFatias'
import { acompanharAdmissao, acompanharAlteracao } from '../admissao/servidor/acompanharFicha'
import { corrigirAdmissaoAceita } from '../admissao/servidor/contratoInicial'
import { excluirS2206DoDia, temMudancaNoDia } from '../admissao/servidor/mudancaDesfeita'
import { tentarSozinho } from '../admissao/servidor/porContaPropria'
import { acompanharEmCadaVinculo } from '../afastamentos/servidor/acompanharAfastamentos'
import { acompanharEmpresa } from '../empregador/servidor/acompanharEmpresa'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { type MesaDoEsocial, naMesaDoServidor } from '../eventos/servidor/mesa'
import { gerarRascunho } from '../eventos/servidor/rascunhos'
import type { EventoPorGerar } from '../porGerar'

async function refazer(mesa: MesaDoEsocial, porGerar: EventoPorGerar): Promise<unknown> {
  const { codigo, empresaId, funcionarioId, fato, referencia, registradaEm } = porGerar
  // Falls back to codigo, so an S-2230 and the exclusion of an S-2230 both take the same leave
  // branch below.
  const { eventoExcluidoId, codigoExcluido = codigo } = referencia
  if (!funcionarioId) return acompanharEmpresa(mesa, empresaId)
  if (codigo === 'S-2200') {
    await acompanharAdmissao(mesa, funcionarioId)
    return corrigirAdmissaoAceita(mesa, funcionarioId)
  }
  if (codigo === 'S-2299') return tentarSozinho(mesa, gerarRascunho(mesa, { codigo, empresaId, referencia }))
  if (codigoExcluido === 'S-2230') return acompanharEmCadaVinculo(mesa, funcionarioId)
  if (!eventoExcluidoId) {
    const dia = fato.dia ?? ''
    const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
    // Only an entry with registradaEm is asked whether its day still holds a change. When none is
    // left, nothing is followed up and the entry, not being written again, leaves the list.
    const desfeita = registradaEm && !(await temMudancaNoDia(mesa, ficha, dia))
    return desfeita || acompanharAlteracao(mesa, funcionarioId, codigo, dia)
  }
  const excluido = await mesa.evento(eventoExcluidoId)
  return excluirS2206DoDia(mesa, funcionarioId, excluido?.entrada?.dtAlteracao ?? '')
}

/** O que ainda não se deixa gerar volta a ser escrito, com o que falta agora; o que já não é devido sai da lista. */
export async function tentarDeNovo(banco: Banco, orgId: string, ...filtros: Filtro[]): Promise<void> {
  const colecao = `orgs/${orgId}/${COLECOES_DO_ESOCIAL.porGerar}`
  const tentar = (porGerar: EventoPorGerar) =>
    naMesaDoServidor(banco, orgId, async mesa => {
      const caminho = `${colecao}/${porGerar.id}`
      await refazer(mesa, porGerar)
      // Has to come after refazer, because it looks for the entry's own path among the writes
      // queued there. Finding it means the event is still owed, and deleting would undo that fresh
      // write.
      if (!mesa.t.escritas.some(escrita => escrita.caminho === caminho)) mesa.t.apagar(caminho)
    })
  await emFatias(await banco.buscar<EventoPorGerar>(colecao, { filtros }), tentar, { semPressa: true })
}
