/*
 * Runs five ways of issuing the same contract month against a test database and checks how each
 * reacts to the same problem. Each table row changes the base data once, then goes through
 * MANEIRAS in order, emptying invoices and measurements before each way so that one result cannot
 * block the next. A way returns what became of the invoice and the text it gave. The last string
 * of a row lists the outcomes expected, and `beforeEach` puts the base data back before the next
 * row.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { novoId } from '@nuvem/comum/caminhos'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { idDaFaturaAutomatica } from '../../contratos/faturamentoRecorrente'
import { faturarContratos } from '../../contratos/servidor/faturarContratos'
import type { Fatura } from '../../tipos'
import { emitirUmaFatura } from '../emitirFaturas'
import type { PedidoDeEmissao } from '../tipos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const MES = '2025-03'
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
/** Apagado antes: senão, o que se muda só valeria deste mês em diante. */
async function refazer(caminho: string, dados: object) {
  await banco.apagar(`${RAIZ}/${caminho}`)
  await guardar(caminho, dados)
}
const CONTRATO = {
  clienteId: 'c',
  empresaId: 'e',
  status: 'Ativo',
  vigenciaInicio: '2024-01-01',
  diaVencimento: 10,
  valorMensalCentavos: 10_000_00,
  faturamento: { emitirDireto: true },
}
const noContrato = (dados: object) => refazer('contratos/k', { ...CONTRATO, ...dados })

const FATURA = {
  contratoId: 'k',
  clienteId: 'c',
  competencia: MES,
  dataVencimento: '2025-04-10',
  valorCentavos: 10_000_00,
}
/**
 * Agrees with itself on purpose: 20 of 20 shifts covered, both discounts at 0, and the same
 * 1,000,000 cents in `valores` and `faturaPronta`. conferirCongelado refuses a measurement whose
 * frozen values differ from the net recomputed from its shifts.
 */
const MEDICAO = {
  ...FATURA,
  status: 'Fechada',
  indicadores: [],
  postos: [{ postoId: 'p', nome: 'Portaria', valorMensalCentavos: 10_000_00, turnosPrevistos: 20, turnosCobertos: 20 }],
  valores: { brutoCentavos: 10_000_00, descontoPostoCentavos: 0, glosaImrCentavos: 0, liquidoCentavos: 10_000_00 },
  faturaPronta: FATURA,
}

/** Como ficou, e o que se leu. */
type Desfecho = [como: string | undefined, texto: string]

/**
 * 'criada' and 'emitida' both become 'saiu', as the table asks only whether the invoice went out.
 * Other states, such as 'falhou' or 'em-triagem', stay as they come.
 */
const aMao = async (pedido: PedidoDeEmissao): Promise<Desfecho> => {
  const { estado, texto } = await emitirUmaFatura(pedido)
  return [estado === 'criada' || estado === 'emitida' ? 'saiu' : estado, texto]
}
/**
 * The order of the keys is the order of the columns in the expected strings, so moving or adding a
 * way changes every row of the table.
 */
const MANEIRAS: Record<string, () => Promise<Desfecho>> = {
  'a lista do mês': () => aMao({ tipo: 'contrato', contratoId: 'k', competencia: MES }),
  // The stored finding has a wording that contains none of the table's phrases, so a match has to
  // come from a finding made while issuing.
  async 'o "Emitir" da que a rotina segurou'() {
    const auditoria = { emTriagem: true, alertaAutomatico: false, achados: ['o que a rotina achou'] }
    await guardar('faturas/f', { ...FATURA, status: 'Prevista', origem: 'recorrencia', auditoria })
    return aMao({ tipo: 'prevista', faturaId: 'f' })
  },
  'o formulário': () => aMao({ tipo: 'avulsa', corpo: { ...FATURA, status: 'Prevista' }, idempotencia: novoId() }),
  async 'a medição'() {
    await guardar('medicoes/m', MEDICAO)
    return aMao({ tipo: 'medicao', medicaoId: 'm' })
  },
  // The routine's outcome is read from the invoice stored under its automatic id. With no invoice
  // there, the state is undefined and the text '', which the loop below turns into "–".
  async 'a rotina'() {
    await faturarContratos(banco, AMBIENTE_DE_TESTE, MES)
    const fatura = await banco.ler<Fatura>(`${RAIZ}/faturas/${idDaFaturaAutomatica('k', MES)}`)
    return [fatura?.status === 'Emitida' ? 'saiu' : fatura?.status, fatura?.auditoria?.achados.join() ?? '']
  },
}

async function esvaziar(...colecoes: string[]) {
  for (const colecao of colecoes)
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
}

beforeEach(async () => {
  // Emptied because a row may add a post or `config/servicos_fiscais`, which none of the writes
  // below would replace.
  await esvaziar('postos', 'config')
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  await guardar('clientes/c', { nome: 'Aurora' })
  await refazer('empresas/e', { nome: 'Atalaia', regimeTributario: 'simples' })
  await noContrato({})
  await entrarNoTeste(servidor, 'Financeiro')
})

/** Um desfecho por maneira, na ordem delas; "–" onde o achado não se põe. */
test.each<[string, () => Promise<unknown>, string, string]>([
  [
    'o contrato não diz a empresa',
    () => noContrato({ empresaId: '' }),
    'não diz qual empresa do grupo',
    'falhou falhou falhou falhou Prevista',
  ],
  [
    // As retenções da medição contaram-se ao fechá-la.
    'a regra de retenção não se lê',
    () => noContrato({ retencoes: { inssRetido: true, inssPct: 110 } }),
    'passa de 100%',
    'falhou falhou falhou – Prevista',
  ],
  [
    'a empresa cobrou o mês noutro sistema',
    () =>
      guardar('config/faturamento', {
        auditoria: { ligada: false },
        inicioNoSistema: { e: { competencia: '2025-04' } },
      }),
    'cobrou este mês noutro sistema',
    'falhou falhou falhou falhou –',
  ],
  [
    'falta a alíquota do ISS da cidade',
    async () => {
      // The city is listed but its `issPct` is null, and the post, the company's regime and the
      // withheld ISS make the rate matter. The month's list and the measurement only pass the
      // warning along, while the prevista and the form go through conferidaSozinha, where a
      // finding marked 'justificada' puts the invoice in triage: hence 'saiu em-triagem em-triagem
      // saiu'.
      const municipios = [{ ibge: '3302700', nome: 'Maricá', uf: 'RJ', issPct: null }]
      await guardar('config/servicos_fiscais', { baseFiscalAplicada: 4, municipios })
      await guardar('postos/p', { nome: 'Portaria', clienteId: 'c', contratoId: 'k', municipio: 'Maricá', uf: 'RJ' })
      await refazer('empresas/e', { nome: 'Atalaia', regimeTributario: 'presumido' })
      await noContrato({ retencoes: { issRetido: true } })
    },
    'alíquota do ISS de Maricá/RJ',
    'saiu em-triagem em-triagem saiu Prevista',
  ],
  [
    'a proposta aceita dava outro valor ao ano',
    () => noContrato({ valoresAceitosPorAno: [{ ano: 2025, mensalCentavos: 9_000_00 }] }),
    'a proposta aceita diz',
    'saiu em-triagem em-triagem saiu Prevista',
  ],
  [
    'a empresa fechou no dia 4 do mês',
    () => banco.atualizar(`${RAIZ}/empresas/e`, { ativo: false, valeDesde: `${MES}-04` }),
    'Atalaia já estava desativada neste mês',
    'saiu saiu saiu saiu Prevista',
  ],
  [
    'o contrato estava suspenso',
    () => banco.atualizar(`${RAIZ}/contratos/k`, { status: 'Suspenso', valeDesde: `${MES}-01` }),
    'não vigora',
    '– em-triagem saiu saiu –',
  ],
  [
    'a empresa mudou de regime desde a última fatura',
    () => banco.atualizar(`${RAIZ}/empresas/e`, { regimeTributario: 'presumido', valeDesde: `${MES}-01` }),
    'a empresa passou a Lucro Presumido em 03/2025',
    'saiu saiu saiu saiu Prevista',
  ],
  [
    'o contrato manda pôr o empenho na fatura',
    () => noContrato({ faturamento: { emitirDireto: true, observacoes: 'Empenho 2026NE41' } }),
    'para faturar, o contrato diz: Empenho 2026NE41',
    'saiu saiu saiu saiu saiu',
  ],
])('%s: cada maneira de emitir o diz, e trata-o como as outras', async (_, mudar, frase, esperados) => {
  await mudar()
  const desfechos: string[] = []
  for (const emitir of Object.values(MANEIRAS)) {
    await esvaziar('faturas', 'medicoes')
    // An issued invoice from February gives the regime row a last invoice to compare with, and its
    // month keeps it from counting as the one for March.
    await guardar('faturas/antes', { ...FATURA, competencia: '2025-02', status: 'Emitida', numero: '1' })
    const [como, texto] = await emitir()
    // The phrase decides first: an invoice that went out without saying it also gives "–", so
    // 'saiu' in the table means issued and told. Case is ignored because a phrase may open a
    // sentence in one way and sit inside it in another.
    const seDisse = texto.toLowerCase().includes(frase.toLowerCase())
    desfechos.push(seDisse ? como! : '–')
  }
  expect(desfechos.join(' ')).toBe(esperados)
})
