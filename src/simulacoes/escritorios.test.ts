import { onTestFinished } from 'vitest'
import { abrirCasa } from '@/acontecimentos/paraTestes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { abrirEscritorio as abrirFaturamento, CONFIG } from './clientes/escritorio'
import { abrirColegas, type Colega } from './escritorios/colegas'
import { numerosErrados, retratar } from './escritorios/retrato'
import { foiDito, lancarContas, type Mundo, noCaixa, type Tarefa, tarefasAoAcaso } from './escritorios/tarefas'
import { simular, type Vida } from './paraTestes'
import { abrirEscritorio as abrirPessoal } from './salarios/escritorio'
import { criarVidas } from './salarios/mundo'

/*
 * Cinco pessoas do escritório fazem ao mesmo tempo, sobre os mesmos registros e com redes lentas, o que numa empresa igual uma faz
 * sozinha, uma coisa depois da outra. No fim as duas empresas dizem o mesmo.
 */

const COMECA = '2026-12-01'
const NOMES = ['Marta', 'Nelson', 'Olga', 'Paulo', 'Quitéria']

async function montarEmpresa(casa: Vida['casa'], sorte: Sorteio): Promise<Mundo> {
  const { gravar } = casa
  await gravar('empresas/e', {
    nome: 'Guarda Serviços',
    cnpj: '45997418000153',
    regimeTributario: 'presumido',
    ativo: true,
  })
  await gravar('contas_financeiras/banco', { apelido: 'Movimento', empresaId: 'e', tipo: 'corrente', ativo: true })
  await gravar('contas_financeiras/gaveta', { apelido: 'Gaveta', empresaId: 'e', tipo: 'caixinha', ativo: true })
  await gravar('config/faturamento', CONFIG)
  const faturamento = abrirFaturamento(casa)
  const contratos: string[] = []
  for (const [i, cnpj] of ['11444777000161', '19131243000197', '33000167000101'].entries()) {
    await gravar(`clientes/c${i}`, { nome: `Cliente ${i}`, status: 'Ativo', cnpj, tipoTomador: 'pj_privada' })
    contratos.push(
      await faturamento.assinar({
        ...{ clienteId: `c${i}`, empresaId: 'e', status: 'Ativo', descricao: 'Portaria', vigenciaInicio: '2026-11-01' },
        ...{ valorMensalCentavos: 8_000_00 + i * 1_000_00, diaVencimento: 10 },
      }),
    )
  }
  await faturamento.emitir(() => true)
  const abertura = { tipo: 'abertura', dia: COMECA, valorCentavos: 5_000_00, responsavel: 'Marta' } as const
  await noCaixa({ contaId: 'gaveta', movimento: abertura })
  const vidas = criarVidas(sorte, { de: COMECA, ate: '2026-12-31', quantas: 4 })
  await abrirPessoal(casa, vidas)
  return { contratos, vidas, contas: await lancarContas(sorte, 12) }
}

simular({
  nome: 'Dois escritórios',
  comeca: COMECA,
  async viver({ casa, sorte, balanco, inteira }) {
    const semente = String(sorte.inteiro(1, 1_000_000))
    const tardes = inteira ? 10 : 2

    async function viverNuma(empresa: Vida['casa'], juntas: boolean) {
      const acaso = criarSorteio(semente)
      const mundo = await montarEmpresa(empresa, acaso)
      const colegas = await abrirColegas({ casa: empresa, sorte: criarSorteio(`rede ${semente}`) }, NOMES)

      const insistir =
        ({ oQue, fazer }: Tarefa) =>
        async (quem: Colega) => {
          for (let vez = 1; ; vez++)
            try {
              return await fazer(quem)
            } catch (erro) {
              const dito = `${quem.nome}, ${oQue}: ${(erro as Error).message}`
              if (!foiDito(erro) || vez === 8) return balanco.anotar('por fazer', 'erradas', dito)
              balanco.anotar('avisados', 'abertas', dito)
              quem.atualizar()
            }
        }
      const sortear = tarefasAoAcaso(acaso, mundo)
      for (let tarde = 0; tarde < tardes; tarde++) {
        const tarefas = sortear(inteira ? 40 : 25).map(insistir)
        if (!juntas) await colegas.sozinha(tarefas)
        else
          await colegas.juntas(
            NOMES.map((_, i) => async quem => {
              for (const fazer of tarefas.filter((_, n) => n % NOMES.length === i)) await fazer(quem)
            }),
          )
      }
      const errados = await numerosErrados(empresa)
      balanco.anotar('números', errados.length ? 'erradas' : 'certas', errados.join('; '))
      return retratar(empresa, NOMES)
    }

    const sozinha = await viverNuma(casa, false)
    const juntas = await viverNuma(await abrirCasa(COMECA, 'Admin', undefined, onTestFinished), true)
    for (const [colecao, registros] of sozinha) {
      const restam = [...juntas.get(colecao)!]
      for (const registro of registros) {
        const onde = restam.indexOf(registro)
        if (onde >= 0) restam.splice(onde, 1)
        balanco.anotar(colecao, onde >= 0 ? 'certas' : 'erradas', `falta ${registro}`)
      }
      for (const registro of restam) balanco.anotar(colecao, 'erradas', `a mais ${registro}`)
    }
  },
})
