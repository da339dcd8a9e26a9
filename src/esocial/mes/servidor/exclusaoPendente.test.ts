/*
 * Runs a month from generation to closing against the test environment, to pin down how a pending
 * exclusion and the closing block each other. Events are moved to their next situacao by direct
 * writes, in place of the government's replies.
 */
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { resultadoDeTeste } from '@/folha/calculo/paraTestes'
import { FOLHA_COM_LINHAS, type FolhaFechada } from '@/folha/folhaFechada'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { fichaPronta } from '../../admissao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'
import { linhasDoPadrao } from '../../rubricas/linhasDoPadrao'
import type { EventoEsocial } from '../../tipos'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const banco = servidor.banco.semGatilhos()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

test('com uma exclusão da folha por enviar, o mês não fecha; fechado ele, já não se pede', async () => {
  const pedido = { empresaId: 'norte', competencia: '2026-05' }
  const empresa = empresaPronta({}, { id: 'norte' })
  await gravar('empresas/norte', empresa)
  await gravar('esocial_config/norte', { ambiente: 'producao' })
  await gravar('funcionarios/ana', fichaPronta({ id: 'ana', admissao: '2024-03-10', status: 'Ativo' }))
  // Each standard rubrica gets both its table row and an accepted S-1010, so the generated month
  // finds its rubricas already in place.
  for (const linha of linhasDoPadrao(empresa, [], '2026-05')) {
    const { codRubr } = linha.dados
    const rubrica = { ...linha, tipo: 'rubrica', empresaId: 'norte', codigo: codRubr }
    await gravar(`esocial_tabelas/${codRubr}`, rubrica)
    const aceito = { codigo: 'S-1010', situacao: 'aceito', ambiente: 'producao', empresaId: 'norte' }
    await gravar(`esocial_eventos/${codRubr}`, { ...aceito, referencia: { codRubr } })
  }
  const linhas = [{ funcionarioId: 'ana', funcionarioNome: 'Ana', r: resultadoDeTeste() }]
  const folha = { ...pedido, pagamentoEm: '2026-05-29', fechadaEm: '2026-05-29T12:00:00Z', linhas }
  // The payroll and its lines are stored together in one transaction, in the form that the readers
  // of FOLHA_COM_LINHAS expect.
  await banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-05__norte', folha as unknown as FolhaFechada),
  )
  await pedirAoEsocial<typeof import('./gerarMes.acao')>({ acao: 'gerarMes', ...pedido })
  const doMes = await banco.buscar<EventoEsocial>(`${RAIZ}/esocial_eventos`, {
    filtros: [['competencia', '==', '2026-05']],
  })
  const recibo = `1.1.${'1'.repeat(19)}`
  // Only the database changes here: the objects in doMes keep their old situacao, and from now on
  // just id and codigo are used.
  for (const { id } of doMes) await banco.atualizar(`${RAIZ}/esocial_eventos/${id}`, { situacao: 'aceito', recibo })
  const remuneracao = doMes.find(({ codigo }) => codigo === 'S-1200')!
  // Kept as a function because it is called twice, with opposite outcomes: accepted before the
  // closing, refused after it.
  const excluir = () =>
    pedirAoEsocial<typeof import('../../eventos/servidor/excluir.acao')>({
      acao: 'excluir',
      eventoId: remuneracao.id,
      motivo: 'gerada por engano',
    })
  const fechar = () => pedirAoEsocial<typeof import('./fecharMes.acao')>({ acao: 'fecharMes', ...pedido })
  // The returned eventoId is that of the exclusion, not of the S-1200 it targets.
  const { eventoId } = await excluir()
  await expect(fechar()).rejects.toThrow('Ainda não dá para fechar')
  // Cancelling the exclusion is the only change between the two attempts, so it alone explains why
  // the second one passes.
  await banco.atualizar(`${RAIZ}/esocial_eventos/${eventoId}`, { situacao: 'cancelado' })
  const fechamento = await fechar()
  // The closing has to be accepted, not merely requested, before the last step is tried.
  await banco.atualizar(`${RAIZ}/esocial_eventos/${fechamento.eventoId}`, {
    situacao: 'aceito',
    aceitoEm: new Date().toISOString(),
  })
  // The same request that worked earlier must now fail with the message about the closed month.
  await expect(excluir()).rejects.toThrow('FECHADO')
})
