/*
 * Runs the rubric actions against a test environment with one company, 'norte', on the 'falso'
 * setting. The first test follows one rubric through saving, sending and acceptance; its steps
 * share state and must stay in this order. The second covers batch acceptance and checking.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const banco = servidor.banco.semGatilhos()
await banco.gravar(`${RAIZ}/empresas/norte`, empresaPronta())
await banco.gravar(`${RAIZ}/esocial_config/norte`, { ambiente: 'falso' })

const pedir = (acao: string, resto: object = {}) =>
  pedirAoEsocial({ acao, empresaId: 'norte', ...resto } as { acao: string }) as Promise<{ eventoId: string }>
/**
 * Filters by code alone, which is enough while a single company exists here.
 */
const ler = async (codigo: string) =>
  (await banco.buscar<RubricaDaEmpresa>(`${RAIZ}/esocial_tabelas`, { filtros: [['codigo', '==', codigo]] }))[0]!

test('o padrão se monta uma vez só e vale inteiro; a rubrica que muda a caminho do governo fica como alterada', async () => {
  // The awaits in the array run one after the other, so the second call finds the rows that the
  // first created.
  expect([await pedir('montarDoPadrao'), await pedir('montarDoPadrao')]).toMatchObject([
    { criadas: RUBRICAS_PADRAO.length },
    { criadas: 0 },
  ])
  expect(await pedir('conferirRubricas', { codigos: RUBRICAS_PADRAO.map(({ codRubr }) => codRubr) })).toMatchObject({
    recusadas: [],
  })

  const { id, iniValid, dados } = await ler('TV001')
  // Keeps the code and start month and changes just the description, so each save is an edit of
  // the same row.
  const salvar = (dscRubr: string) =>
    pedir('salvarLinhaDeTabela', {
      linha: { tipo: 'rubrica', codigo: 'TV001', iniValid, dados: { ...dados, dscRubr } },
    })
  // Approval is followed by work in triggers; without the wait, the event and the row would be
  // read too early.
  async function enviar({ eventoId }: { eventoId: string }) {
    await pedir('aprovar', { eventoIds: [eventoId] })
    await servidor.gatilhos.esperar()
    return [await banco.ler(`${RAIZ}/esocial_eventos/${eventoId}`), (await ler('TV001')).noGoverno]
  }
  const primeiro = await salvar('Ordenado')
  // Written directly to the database so that the draft still carries 'Ordenado' while the row says
  // 'Soldo'. Its acceptance must then leave 'alterada_depois'.
  await banco.atualizar(`${RAIZ}/esocial_tabelas/${id}`, { dados: { ...dados, dscRubr: 'Soldo' } })
  expect(await enviar(primeiro)).toMatchObject([{ situacao: 'aceito', operacao: 'inclusao' }, 'alterada_depois'])
  expect(await enviar(await salvar('Soldo'))).toMatchObject([{ situacao: 'aceito', operacao: 'alteracao' }, 'aceita'])
  await salvar('Ordenado')
  expect((await ler('TV001')).noGoverno).toBe('alterada_depois')
  // The government last accepted 'Soldo', so saving it again restores 'aceita' without sending
  // anything.
  await salvar('Soldo')
  expect((await ler('TV001')).noGoverno).toBe('aceita')
})

test('em lote só se aceita a sugestão de confiança alta, e sem natureza nada se confere', async () => {
  const linhas = ['Adic. Not. 35%', 'Diárias'].map((dscRubr, i) => ({
    dados: { codRubr: `X${i}`, dscRubr, tpRubr: '1', codIncCP: '11', codIncIRRF: '11', codIncFGTS: '11' },
  }))
  // 'Diárias' reaches a rule of 'media' confidence, so X1 is refused on acceptance and again on
  // checking, because it still has no nature. X0 passes the check thanks to the nature it gained
  // in the first round of the loop.
  await pedir('importarRubricas', { trazerSemNatureza: true, origem: { tipo: 'planilha', arquivo: 'a.csv' }, linhas })
  for (const acao of ['aceitarSugestoes', 'conferirRubricas'])
    expect(await pedir(acao, { codigos: ['X0', 'X1'] })).toMatchObject({ recusadas: [{ codigo: 'X1' }] })
})
