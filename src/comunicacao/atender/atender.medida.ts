/*
 * Measures whether opening the inbox stays quick as old conversations pile up. It fills two
 * environments of an in-memory server, one with 20,000 conversations and one with 200, and runs
 * the same three queries on both. The newest 200 are alike in each, so the queries return equal
 * amounts and the extra history is what differs.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { abrirServidor } from '@/servidor'

const MUITAS = 20_000
const POUCAS = 200
const FIM = Date.parse('2026-11-30T18:00:00Z')
const MINUTO = 60_000
const DIA = 24 * 60 * MINUTO

const ETIQUETAS = ['uid:ana', 'grupo:dp', 'fila']
/** As últimas, iguais nos dois ambientes, são as que a tela mostra; atrás delas há das que ele vê e das que não vê. */
const NAS_ULTIMAS = ['fila', 'grupo:dp', 'uid:ana']
const NAS_ANTIGAS = ['fila', 'fila', 'grupo:dp', 'grupo:outro', 'fila', 'uid:bia', 'uid:ana']
/**
 * Among the older ones, two tags in seven ("grupo:outro" and "uid:bia") are outside ETIQUETAS, so
 * the filter has rows to reject.
 */
const etiquetaDa = (i: number) => (i < POUCAS ? NAS_ULTIMAS[i % 3] : NAS_ANTIGAS[i % 7])

async function semear(banco: Banco, ambiente: string, quantas: number): Promise<void> {
  // No increment here: the inner loop advances the counter, up to 1,000 per batch, and stops at
  // the total.
  for (let i = 0; i < quantas; ) {
    const lote = banco.lote()
    for (const ate = Math.min(quantas, i + 1_000); i < ate; i++)
      lote.criar(`orgs/${ambiente}/wa_conversas/55219${String(i).padStart(7, '0')}`, {
        nome: `Contato ${i}`,
        visivelPara: [etiquetaDa(i)],
        status: i < 100 ? 'aberta' : 'resolvida',
        naoLidas: i < 30 ? 1 : 0,
        ultimaMsgEm: new Date(FIM - i * 5 * MINUTO).toISOString(),
        ultimaMsgTexto: 'Obrigado, já resolvi por aqui.',
      })
    await banco.semGatilhos().escrever(lote)
  }
}

/** As três leituras com que a caixa abre. */
function abrirACaixa(banco: Banco, ambiente: string) {
  const visiveis: Filtro = ['visivelPara', 'array-contains-any', ETIQUETAS]
  // At one conversation every five minutes, 30 days reach back 8,640 positions, so the large
  // environment has thousands of rows in range while the query wants 200.
  const mes: Filtro = ['ultimaMsgEm', '>=', new Date(FIM - 30 * DIA).toISOString()]
  const maisNovas = { ordem: [['ultimaMsgEm', 'desc']] as ['ultimaMsgEm', 'desc'][], limite: 200 }
  const ler = (filtros: Filtro[], resto = {}) =>
    banco.buscar(`orgs/${ambiente}/wa_conversas`, { filtros: [visiveis, ...filtros], ...resto })
  return Promise.all([
    ler([mes, ['ultimaMsgEm', '<=', new Date(FIM).toISOString()]], maisNovas),
    ler([['naoLidas', '>', 0]], { limite: 200 }),
    ler([['status', '==', 'aberta']], maisNovas),
  ])
}

export const medir: Medir = async () => {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  await semear(banco, 'antiga', MUITAS)
  await semear(banco, 'nova', POUCAS)
  const valor = await comparar(
    101,
    () => abrirACaixa(banco, 'antiga'),
    () => abrirACaixa(banco, 'nova'),
  )
  // Closed only after both environments have been measured, since they share the server.
  await fechar()
  return { nome: 'a caixa de um atendente com 20.000 conversas ÷ com 200', valor, limite: 1.5 }
}
