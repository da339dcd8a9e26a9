/*
 * Lets an Admin either change the API settings of one company and provider or release a send whose
 * outcome is uncertain. The acao field selects the schema and then the branch, and either branch
 * runs inside one transaction. The credential goes to the cofre alone; the settings document keeps
 * just the temCredencial flag, and the trail gets a text without the value.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { temPapel } from '@/sessao/permissoes/ator'
import { MINIMO_DO_MOTIVO } from '../../../pedidos/estados'
import { anotarNoPedido, conferirEmpresaDoPedido } from '../../../pedidos/servidor/mover'
import {
  AJUSTES_DA_API,
  type AjusteDaApi,
  type EnvioDaApi,
  estadoDoEnvio,
  idDoAjusteDaApi,
  PROVEDORES_DE_API,
} from '../podeEnviarPelaApi'
import { caminhoDoEnvio, nomeDaCredencial } from './enviar'

const ajuste = z.object({
  acao: z.literal('ajustar'),
  empresaId: umId,
  fornecedora: z.string().refine(nome => PROVEDORES_DE_API.has(nome), 'Esta fornecedora não tem API.'),
  /** Ausente, fica a que está guardada; nula, apaga-se. */
  credencial: z.string().trim().min(1).max(4_000).nullish(),
  ligado: z.boolean(),
  ambiente: z.enum(['producao', 'homologacao']),
})

const liberacao = z.object({
  acao: z.literal('liberar'),
  pedidoId: umId,
  motivo: z.string().trim().min(MINIMO_DO_MOTIVO).max(300),
})

async function ajustar(t: Transacao, contexto: Contexto, dados: z.output<typeof ajuste>) {
  const { ator, cofre } = contexto
  const { empresaId, fornecedora, credencial, ligado, ambiente } = dados
  await conferirEmpresaDoPedido(contexto, empresaId)
  const docId = idDoAjusteDaApi(empresaId, fornecedora)
  const caminho = `orgs/${ator.orgId}/${AJUSTES_DA_API}/${docId}` as const
  const antes = await t.ler<AjusteDaApi>(caminho)
  // An absent credencial keeps the stored flag, null gives false, and a string gives true, since
  // trim and min(1) have already ruled out a blank one. With true stored, omitting the field
  // leaves true and sending null turns it to false.
  const temCredencial = credencial === undefined ? !!antes?.temCredencial : !!credencial
  if (credencial) await cofre.guardar(ator.orgId, nomeDaCredencial(empresaId, fornecedora), credencial, t)
  if (credencial === null) await cofre.apagar(ator.orgId, nomeDaCredencial(empresaId, fornecedora), t)
  const ensaio = ator.orgId === AMBIENTE_DE_DEMONSTRACAO
  t.gravar(caminho, { empresaId, fornecedora, temCredencial, ligado, ambiente, ensaio })
  // Says that the credential was changed or erased, never what it is, because this text ends up in
  // the trail.
  const daCredencial = credencial === undefined ? '' : `, credencial ${credencial ? 'trocada' : 'apagada'}`
  anotarAcaoNaTrilha(t, ator, {
    colecao: AJUSTES_DA_API,
    docId,
    alvo: `API da ${PROVEDORES_DE_API.get(fornecedora)?.nome}`,
    resumo: `${ator.nome}: envio ${ligado ? 'ligado' : 'desligado'}, em ${ambiente === 'producao' ? 'produção' : 'homologação'}${daCredencial}`,
  })
}

async function liberar(t: Transacao, contexto: Contexto, { pedidoId, motivo }: z.output<typeof liberacao>) {
  const { ator } = contexto
  const envio = await t.ler<EnvioDaApi>(caminhoDoEnvio(ator.orgId, pedidoId))
  // The state is worked out against the current time, not read straight from the document: a send
  // still stored as 'enviando' counts as uncertain once it is old enough.
  if (!envio || estadoDoEnvio(envio, Date.now()) !== 'incerto') throw recusa('Só se libera um envio que ficou incerto.')
  // The company comes from the stored envio, as the request carries just pedidoId, so this check
  // has to follow the read.
  await conferirEmpresaDoPedido(contexto, envio.empresaId)
  const resumo = `${ator.nome}: liberou nova tentativa pela API — ${motivo}`
  // The document is updated rather than removed, so reservar still finds an earlier attempt and
  // asks for the confirmation and its reason before sending again.
  t.atualizar(caminhoDoEnvio(ator.orgId, pedidoId), { estado: 'falhou', motivo: resumo })
  anotarNoPedido(t, ator, pedidoId, resumo)
}

export default funcao({
  entrada: z.discriminatedUnion('acao', [ajuste, liberacao]),
  quem: ator => temPapel(ator, 'Admin'),
  async executar(dados, contexto) {
    await contexto.banco.transacao(t =>
      dados.acao === 'ajustar' ? ajustar(t, contexto, dados) : liberar(t, contexto, dados),
    )
    return { ok: true }
  },
})
