import { EXTRATOS, type ExtratoDaApuracao } from '@/beneficios/contaCorrente/tipos'
import { diasDoMes, type Mes, mesAnterior, mesesEntre, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { soma, somaDe } from '@/data/empresa/somaDe'
import { abrirPedidos, VALES } from '../beneficios/pedidos'
import { fimDe } from '../salarios/mundo'
import { ACORDOS, EMPRESAS, empresaNoMes, type Pessoa, postoDe, postoEm, refeicaoEm } from './mundo'
import type { Peca } from './peca'
import { ganhos } from './verdade'

/** Fica, e tem três meses sem faltas, feriados, férias nem mudanças. */
function semNovidades(pessoa: Pessoa, mes: Mes): boolean {
  const { admissao, saida, faltas, feriados, ferias, postos } = pessoa
  const acordos = postos.map(({ valor }) => ACORDOS[postoDe(valor).uf].sabe)
  const fins = ferias.flatMap(umas => [umas.inicio, fimDe(umas)])
  const novidades = [admissao, ...faltas, ...feriados, ...fins, ...postos.map(um => um.desde), ...acordos]
  const tres = [mes, mesAnterior(mes), mesAnterior(mesAnterior(mes))]
  return !saida && tres[2]! >= '2026-01' && !novidades.some(dia => dia && tres.includes(dia.slice(0, 7)))
}

/** Os vales das duas empresas: o que se carregou, mais o que a conta corrente diz que falta ou sobra, é o que cada uma ganhou. */
export async function marcarOsVales({ casa, balanco, meses, gente, marcar, comparar }: Peca) {
  const compras = abrirPedidos(casa, EMPRESAS)
  const faltavam = new Map<string, number>()

  async function conferir(mes: Mes) {
    const extratos = (await casa.ler<ExtratoDaApuracao & { empresaId: string }>(EXTRATOS))
      .filter(({ competencia }) => competencia <= mes)
      .sort((a, b) => (a.competencia < b.competencia ? 1 : -1))
    for (const vale of VALES) {
      const cartoes = await compras.carregado(vale, mes)
      for (const pessoa of gente) {
        if (pessoa.admissao > diasDoMes(mes).at(-1)!) continue
        // De quem mudou de empresa, também o que ficou na de antes.
        const dela = EMPRESAS.flatMap(
          empresa => extratos.find(um => um.funcionarioId === pessoa.id && um.empresaId === empresa) ?? [],
        )
        const saldos = dela.map(({ contas }) =>
          somaDe(
            Object.entries(contas).filter(([conta]) => conta.startsWith(vale)),
            ([, { saldoCentavos = 0 }]) => saldoCentavos,
          ),
        )
        const tem = (cartoes.get(pessoa.id) ?? 0) + soma(saldos)
        const ganhou = somaDe(mesesEntre(meses[0]!, mes), um => {
          const { passagens, refeicao } = ganhos(pessoa, um, hoje())
          return vale === 'VT' ? passagens : refeicao
        })
        // O que já estava errado no mês passado não se conta outra vez.
        const [chave, falta] = [`${pessoa.id}${vale}`, ganhou - tem]
        const antes = faltavam.get(chave) ?? 0
        faltavam.set(chave, falta)
        const onde = { empresa: empresaNoMes(pessoa, mes), saldos, porQue: dela.map(um => um.porQue) }
        comparar(`Cartão ${vale}`, pessoa, [tem + antes, ganhou], onde, 2)
        // Sem nada que acertar há três meses, o que uma empresa deve já a outra o carregou; menos de um dia espera.
        if (semNovidades(pessoa, mes)) {
          const umDia =
            vale === 'VT' ? 2 * postoEm(pessoa, `${mes}-28`).passagem : refeicaoEm(pessoa, `${mes}-28`, hoje())
          const espera = Math.abs(soma(saldos))
          const oQue = `${pessoa.id}, ${mes}: ${saldos}`
          balanco.anotar(`Por carregar no ${vale}`, espera <= umDia ? 'certas' : 'erradas', oQue)
        }
      }
    }
  }

  await compras.enviar(await compras.comprar(meses[0]!))
  for (const mes of meses) {
    const seguinte = proximaCompetencia(mes)
    marcar(`${mes}-22`, '16:00', async () => {
      await compras.comprarDeQuemFalta(mes)
      await compras.comprar(seguinte)
    })
    marcar(`${mes}-27`, '16:00', async () => compras.enviar(await compras.porEnviar(seguinte)))
    marcar(`${seguinte}-04`, '16:00', async () => {
      await compras.comprarDeQuemFalta(mes)
      await compras.porEmDia()
      await compras.apurar(mes)
      await conferir(mes)
    })
  }
}
