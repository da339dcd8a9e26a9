import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { onTestFinished } from 'vitest'
import { abrirCasa } from '@/acontecimentos/paraTestes'
import { vinculoFreelancer } from '@/cadastro/vinculo'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { somaDe } from '@/data/empresa/somaDe'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { abrirEscritorio as abrirFaturamento, CONFIG } from './clientes/escritorio'
import { abrirColegas, type Colega } from './escritorios/colegas'
import { abrirDisputas } from './escritorios/disputas'
import { numerosErrados, retratar } from './escritorios/retrato'
import {
  darPremio,
  emitirTudo,
  FREELANCER,
  foiDito,
  lancarContas,
  type Mundo,
  medir,
  noCaixa,
  type Tarefa,
  tarefasAoAcaso,
} from './escritorios/tarefas'
import { simular, type Vida } from './paraTestes'
import { abrirEscritorio as abrirPessoal, EMPRESA } from './salarios/escritorio'
import { criarVidas } from './salarios/mundo'

/*
 * Cinco pessoas do escritório fazem ao mesmo tempo, sobre os mesmos registros e com redes lentas, o que numa empresa igual uma faz
 * sozinha, uma coisa depois da outra. No fim as duas empresas dizem o mesmo.
 */

const COMECA = '2026-12-30'
const DEPOIS = '2027-01-04'
const MES = '2026-12'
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
  const noPosto = { clienteId: 'cm', nome: 'Guarita', ativo: true }
  await gravar('clientes/cm', {
    nome: 'Condomínio',
    status: 'Ativo',
    cnpj: '06990590000123',
    tipoTomador: 'condominio',
  })
  await gravar('postos/guarita', { ...noPosto, criadoEm: new Date('2026-10-01T12:00:00Z') })
  const medido = await faturamento.assinar({
    ...{ clienteId: 'cm', empresaId: 'e', status: 'Ativo', descricao: 'Guarita', vigenciaInicio: '2026-11-01' },
    ...{ valorMensalCentavos: 3_100_00, diaVencimento: 10 },
  })
  await medir({ casa }, medido, '2026-11')
  await faturamento.emitir(() => true)
  const abertura = { tipo: 'abertura', dia: COMECA, valorCentavos: 5_000_00, responsavel: 'Marta' } as const
  await noCaixa({ contaId: 'gaveta', movimento: abertura })
  const vidas = criarVidas(sorte, { de: COMECA, ate: DEPOIS, quantas: 4 })
  await abrirPessoal(casa, vidas)
  const { id, nome } = FREELANCER
  await gravar(`funcionarios/${id}`, { nome, vinculo: vinculoFreelancer, status: 'Ativo', empresaId: EMPRESA })
  return { contratos, medido, vidas, contas: await lancarContas(sorte, 12) }
}

const somar = (lancados: readonly { valorCentavos?: number | null }[]) => somaDe(lancados, um => um.valorCentavos ?? 0)

/** Quem ouve que já não vai a tempo, deixa estar. */
function semRecusa(erro: unknown) {
  if (!foiDito(erro)) throw erro
}

simular({
  nome: 'Dois escritórios',
  comeca: COMECA,
  async viver({ casa, sorte, balanco, inteira }) {
    const semente = String(sorte.inteiro(1, 1_000_000))
    const tardes = inteira ? 4 : 2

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
      const emitir = insistir({ oQue: 'faturar', fazer: emitirTudo })
      for (let tarde = 0; tarde < tardes; tarde++) {
        const tarefas = sortear(inteira ? 40 : 25).map(insistir)
        if (!juntas) await colegas.sozinha(tarefas)
        else
          await colegas.juntas(
            NOMES.map((_, i) => async quem => {
              for (const fazer of tarefas.filter((_, n) => n % NOMES.length === i)) await fazer(quem)
            }),
          )
        // Quem faturou antes de se assinar um contrato deixou-o por faturar.
        await colegas.sozinha([emitir])
      }
      await colegas.passarA(DEPOIS)
      // O mês que acabou mede-se e cobra-se uma vez, ainda que todos o façam.
      const medirOMes = insistir({ oQue: 'medir', fazer: quem => medir(quem, mundo.medido, MES) })
      await (juntas ? colegas.juntas(NOMES.map(() => medirOMes)) : colegas.sozinha([medirOMes]))
      await (juntas ? colegas.juntas(NOMES.map(() => emitir)) : colegas.sozinha([emitir]))
      const retrato = await retratar(empresa, NOMES)
      if (juntas) {
        await fecharAFolha(empresa, mundo, colegas, insistir)
        await disputar(empresa, mundo, colegas)
      }
      const errados = await numerosErrados(empresa)
      balanco.anotar('números', errados.length ? 'erradas' : 'certas', errados.join('; '))
      return retrato
    }

    /** Dois fecham a folha do mês, e os outros ainda lançam: o que entrou no mês foi pago nele, e o resto ouviu que já não ia. */
    async function fecharAFolha(
      empresa: Vida['casa'],
      { vidas }: Mundo,
      colegas: Awaited<ReturnType<typeof abrirColegas>>,
      insistir: (tarefa: Tarefa) => (quem: Colega) => Promise<unknown>,
    ) {
      const fechar = () => empresa.fecharFolha(MES, EMPRESA, '2027-01-05').catch(semRecusa)
      const lancar = (n: number) => async (quem: Colega) => {
        for (const { id } of vidas)
          await darPremio(id, MES, 100_00 + n, `Tardio ${n} ${id}`)
            .fazer(quem)
            .catch(semRecusa)
      }
      await colegas.juntas([fechar, lancar(1), lancar(2), fechar, lancar(3)])
      await colegas.sozinha([insistir({ oQue: 'fechar a folha', fazer: fechar })])
      const lancados = (await empresa.ler<LancamentoDaPrevia>('lancamentos_previa')).filter(
        um => um.competencia === MES,
      )
      const { linhas } = (await lerComLinhas(empresa.banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, `${MES}__${EMPRESA}`))!
      for (const { funcionarioId, r } of linhas) {
        const dela = lancados.filter(um => um.funcionarioId === funcionarioId)
        const [devido, pago] = [somar(dela), somar(r.lancamentos)]
        const oQue = `${funcionarioId}: ${pago} em vez de ${devido}`
        balanco.anotar('pago na folha', pago === devido ? 'certas' : 'erradas', oQue, devido - pago)
      }
    }

    async function disputar(empresa: Vida['casa'], mundo: Mundo, colegas: Awaited<ReturnType<typeof abrirColegas>>) {
      const disputas = await abrirDisputas(empresa, mundo)
      const feitas = new Set<(typeof disputas)[number]>()
      await colegas.juntas([
        async quem => {
          for (const { desfazer } of disputas) await desfazer(quem).catch(semRecusa)
        },
        async quem => {
          for (const uma of disputas) await uma.continuar(quem).then(() => feitas.add(uma), semRecusa)
        },
      ])
      for (const uma of disputas) {
        const resposta = !feitas.has(uma) ? 'abertas' : (await uma.ficou()) ? 'certas' : 'erradas'
        balanco.anotar('desfeito por cima', resposta, uma.oQue)
      }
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
