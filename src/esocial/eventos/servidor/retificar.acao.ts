/*
 * Creates a correction of an accepted event as a new version in the same chain, leaving the
 * accepted one unwritten here. The checks run first, and each one throws a refusal. The content is
 * then rebuilt from today's records, compared with what was accepted, rehearsed for warnings and
 * saved. The caller receives the id of the new event.
 */
import { z } from 'zod'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { estaEmAberto, POR_QUE_O_DESLIGAMENTO_NAO_SE_RETIFICA } from '@/cadastro/esocial/situacoes'
import { umId } from '@/data/servidor/umId'
import type { EventoEsocial } from '../../tipos'
import { naMesa } from './mesa'
import { ensaiarEvento } from './montarEvento'
import { conferirQuePodeSeguir, eventoPedido, nomeDoEvento, recusaPelaSituacao } from './pedidoSobreEvento'
import { lerCorrente, mesmaEntrada, novoEvento, versaoSeguinte } from './rascunhos'
import { cadastroEhDoEvento, refazerDoCadastro } from './refazer'

export default acaoDoEsocial({
  entrada: z.object({ eventoId: umId }),
  executar: ({ eventoId }, contexto) =>
    naMesa(contexto, async mesa => {
      const aceito = await eventoPedido(mesa, eventoId)
      // An event saved without a chain key starts its own chain: its id becomes the key and it
      // counts as version 1, so its first correction is version 2.
      const { codigo, empresaId, ambiente, chave = eventoId, versao = 1 } = aceito
      if (aceito.situacao !== 'aceito') throw recusaPelaSituacao(aceito, 'Só se retifica um evento aceito.')
      if (codigo === 'S-2299') throw new RecusaDoEsocial(POR_QUE_O_DESLIGAMENTO_NAO_SE_RETIFICA)
      if (!doCatalogo(codigo)?.retificavel) throw new RecusaDoEsocial('O governo não aceita retificação deste evento.')
      await conferirQuePodeSeguir(mesa, aceito)
      // Exclusions are looked up by the event they point to, since they are S-3000 events and not
      // versions in the chain of the accepted one.
      const exclusoes = await mesa.eventos(
        ['empresaId', '==', empresaId],
        ['codigo', '==', 'S-3000'],
        ['referencia.eventoExcluidoId', '==', eventoId],
      )
      // One open correction or exclusion blocks another, otherwise two pending requests would
      // compete over the same accepted event.
      if ([...(await lerCorrente(mesa, chave)), ...exclusoes].some(estaEmAberto))
        throw new RecusaDoEsocial(`Já há uma retificação ou uma exclusão em aberto do ${nomeDoEvento(aceito)}.`)
      // Must precede the rebuild: after a transfer or rehire, today's record describes another
      // contract, and its data would be sent as a correction of the old one.
      if (!(await cadastroEhDoEvento(mesa, aceito)))
        throw new RecusaDoEsocial(
          `A ficha de ${aceito.rotulo} já é a de outro contrato: o que houver a corrigir neste se corrige no portal do eSocial.`,
        )
      const refeito = await refazerDoCadastro(mesa, aceito)
      if (!refeito) throw new RecusaDoEsocial(`O ${codigo} se retifica gerando-o de novo, na tela de onde ele saiu.`)
      // Compares content alone, so a correction identical to what the government already holds is
      // never created.
      if (mesmaEntrada(refeito.entrada, aceito.entrada))
        throw new RecusaDoEsocial(
          `Nada mudou desde o ${nomeDoEvento(aceito)} aceito: corrija o cadastro antes de retificar.`,
        )
      // Later spreads win: the version data overrides the rebuilt content, and the environment,
      // company and chain key of the accepted event override both, which keeps the correction in
      // the same chain.
      const evento: EventoEsocial<object> = {
        ...novoEvento(codigo),
        ...refeito,
        ...versaoSeguinte(codigo, aceito),
        ambiente,
        empresaId,
        chave,
        versao: versao + 1,
      }
      mesa.gravarEvento({ ...evento, avisos: await ensaiarEvento(evento, await mesa.empresa(empresaId)) })
      mesa.anotar('retificar', empresaId, nomeDoEvento(aceito))
      return { eventoId: evento.id }
    }),
})
