import { mesPago } from '@/acontecimentos/paraTestes'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { pagamentosPorDia, partesDaLinha } from '@/folha/fechamento/partesDoPagamento'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { simular } from './paraTestes'

/*
 * A folha de abril, que se paga em maio e se reabre muitas vezes, inteira ou só por uma pessoa, com o que o banco levou ao lado: cada uma
 * recebe o que a folha lhe dá, uma vez só.
 */
const COMECA = '2026-05-01'
const ABRIL = '2026-04'
const MOTIVO = 'Faltou o que só agora se soube'
const DIAS = { poucos: 60, muitos: 120 }

simular({
  nome: 'Reaberturas de uma folha paga',
  comeca: COMECA,
  async viver({ casa, sorte, balanco, inteira }) {
    const { em, gravar, fecharFolha } = casa
    await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
    const contrato = { status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
    const admitir = (nome: string, admissao: Dia) =>
      gravar(`funcionarios/${nome}`, { ...contrato, nome, admissao, pontoDesde: '2027-06-01' })
    for (const nome of ['ana', 'bia', 'caio']) await admitir(nome, '2024-01-10')
    const id = await fecharFolha(ABRIL, 'e1', '2026-05-05')
    const abril = mesPago(casa, ABRIL)
    const recebeu = new Map<string, number>()
    let [lancados, admitidos] = [0, 0]

    const lancar = (funcionarioId: string) =>
      gravar(`lancamentos_previa/${++lancados}`, {
        ...{ funcionarioId, funcionarioNome: funcionarioId, empresaId: 'e1', competencia: ABRIL, situacao: 'ativo' },
        natureza: sorte.um(['reembolso', 'reembolso', 'descontoAvulso']),
        valorCentavos: sorte.inteiro(1, 300_00),
      })

    async function corrigirUma(dia: Dia) {
      const { funcionarioId } = sorte.um((await abril.lerPaga()).linhas)
      await abril.reabrirEFecharSo(funcionarioId, () => lancar(funcionarioId), dia)
    }

    async function reabrirOMes(dia: Dia) {
      await mudarFechamento({ id, acao: 'reabrir', motivo: MOTIVO })
      const marcadas = (await abril.lerPaga()).linhas.flatMap(linha => (sorte.chance(0.4) ? linha.funcionarioId : []))
      for (const quem of marcadas) await lancar(quem)
      if (admitidos < 3 && sorte.chance(0.3)) await admitir(`nova${++admitidos}`, '2026-04-25')
      await fecharFolha(ABRIL, 'e1', dia, [], '', marcadas)
    }

    async function conferir(hoje: Dia) {
      const fechada = await abril.lerPaga()
      const porPagar = fechada.linhas.map(({ funcionarioId, r }) => {
        const falta = somaDe(
          partesDaLinha(r, fechada).filter(parte => parte.em > hoje),
          parte => parte.centavos,
        )
        const devido = Math.max(0, r.liquido - (recebeu.get(funcionarioId) ?? 0))
        const oQue = `${funcionarioId}, ${hoje}: vai receber ${falta}, e faltam-lhe ${devido}`
        balanco.anotar('O que falta receber', falta === devido ? 'certas' : 'erradas', oQue, falta - devido)
        return falta
      })
      const noCaixa = pagamentosPorDia(fechada, fechada.pagamentoEm!).filter(({ em: quando }) => quando > hoje)
      const previsto = somaDe(noCaixa, ({ centavos }) => centavos)
      const total = somaDe(porPagar, centavos => centavos)
      const oQue = `${hoje}: preveem-se ${previsto}, e faltam ${total}`
      balanco.anotar('O que falta sair do caixa', previsto === total ? 'certas' : 'erradas', oQue, previsto - total)
    }

    for (let n = 1; n < (inteira ? DIAS.muitos : DIAS.poucos); n++) {
      const hoje = somarDias(COMECA, n)
      em(hoje, '08:00')
      const fechada = await abril.lerPaga()
      for (const { funcionarioId, r } of fechada.linhas)
        for (const parte of partesDaLinha(r, fechada))
          if (parte.em === hoje) recebeu.set(funcionarioId, (recebeu.get(funcionarioId) ?? 0) + parte.centavos)
      if (sorte.chance(0.5)) continue
      em(hoje, '12:00')
      await sorte.um([corrigirUma, reabrirOMes])(somarDias(hoje, sorte.inteiro(1, 9)))
      await conferir(hoje)
    }
  },
})
