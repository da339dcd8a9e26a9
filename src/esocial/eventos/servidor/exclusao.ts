/*
 * Turns an accepted event into the draft of the S-3000 that deletes it. A chain of refusals runs
 * first, covering state, catalogue, environment, period, readmission and open corrections. What
 * passes goes to guardarRascunho, which stores the draft and handles repeats.
 */
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import type { Funcionario } from '@/cadastro/tipos'
import { EM_ABERTO, exigirSituacao } from '../../mes/servidor/pedidoDoPeriodo'
import type { EventoEsocial } from '../../tipos'
import type { EntradaDaExclusao } from '../montarS3000'
import type { MesaDoEsocial } from './mesa'
import { guardarRascunho, lerCorrente, type RascunhoGuardado } from './rascunhos'
import type { Rascunho } from './tipoDeEvento'

/** O rascunho do S-3000 que apaga um evento aceito. */
export async function pedirExclusao(
  mesa: MesaDoEsocial,
  evento: EventoEsocial,
  mais: Pick<Rascunho, 'motivo' | 'origem' | 'dependeDe' | 'cancelaContratacao'>,
): Promise<RascunhoGuardado> {
  const { id, codigo, situacao, recibo, referencia = {}, entrada, rotulo = '', competencia = '' } = evento
  const doCodigo = doCatalogo(codigo)
  if (situacao !== 'aceito' || !recibo) throw new RecusaDoEsocial('Só se exclui um evento aceito pelo governo.')
  if (!doCodigo?.excluivelPorS3000) throw new RecusaDoEsocial('O governo não deixa excluir este evento por S-3000.')
  const ambiente = await mesa.ambienteLigado(evento.empresaId!)
  if (evento.ambiente !== ambiente)
    throw new RecusaDoEsocial('Este evento é de outro ambiente do eSocial, e a empresa não está mais nele.')
  // Only group 3 events carry a period. The one in the entry wins over competencia, and with
  // neither the result is an empty string, which skips the period check below.
  const perApur = doCodigo.grupo === 3 ? String(entrada?.perApur ?? competencia) : undefined
  if (perApur) await exigirSituacao(mesa, { empresa: { id: evento.empresaId! }, ambiente, perApur }, EM_ABERTO)
  const ficha = referencia.funcionarioId ? await mesa.ler<Funcionario>('funcionarios', referencia.funcionarioId) : null
  const { dtDeslig } = (entrada ?? {}) as { dtDeslig?: string }
  if (ficha?.contratosAnteriores?.some(({ desligamentoEm }) => desligamentoEm === dtDeslig))
    throw new RecusaDoEsocial(
      `${ficha.nome} foi readmitido(a) depois desta saída: sem ela, o governo teria os dois contratos em aberto.`,
    )
  // Looks at the whole chain of versions, because a correction still open is a separate event
  // sharing the same chave.
  if ((await lerCorrente(mesa, evento.chave ?? id)).some(estaEmAberto))
    throw new RecusaDoEsocial('Há uma retificação deste evento em aberto: descarte-a, ou espere a resposta do governo.')
  const daExclusao: EntradaDaExclusao = {
    tpEvento: codigo,
    nrRecEvt: recibo,
    cpfTrab: doCodigo.porTrabalhador ? referencia.cpf : undefined,
    perApur,
  }
  // The target's id serves as the fato, so each deleted event gets its own S-3000 chain and a
  // second request finds the first draft. correcoesQueEspera later reads eventoExcluidoId to learn
  // which blocking event this deletion will remove.
  return guardarRascunho(mesa, 'S-3000', evento.empresaId!, {
    ...mais,
    fato: id,
    entrada: daExclusao,
    referencia: { ...referencia, eventoExcluidoId: id, codigoExcluido: codigo },
    rotulo,
    competencia,
  })
}
