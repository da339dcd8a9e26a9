import { type Dia, diasEntre, mesesEntre, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { LinhaDoAdiantamento } from '@/folha/adiantamento/tipos'
import { recebidoPelaLinha } from '@/folha/fechamento/partesDoPagamento'
import { ehNatureza, NATUREZAS_DO_LANCAMENTO } from '@/folha/lancamentos/naturezas'
import { pagarAdiantamento } from './familias/escritorio'
import { criarAgenda, simular } from './paraTestes'
import { abrirFolhas, JEITOS } from './sabidoTarde/escritorio'
import { abrirRegistro, ehLancamento, type Fato, MESES_DOS_FATOS, type Par, sortearPar } from './sabidoTarde/fatos'
import { EMPRESA } from './salarios/escritorio'
import { abrirTesouraria } from './salarios/pagamentos'

/*
 * Gêmeos com o mesmo salário e a mesma vida. De um soube-se tudo a tempo de cada folha; do outro, só depois de ela paga: digitou-se,
 * desfez-se, e digitou-se outra vez. Quatro folhas depois, têm o mesmo dinheiro.
 */

const COMECA = '2026-03-02'
const ULTIMA_NOTICIA = '2026-07-28'
const MESES = mesesEntre(MESES_DOS_FATOS[0]!, '2026-10')
const NO_FIM = '2026-11-06'
const PARES = 5
/** Cada dia arredonda-se por si. */
const ARREDONDAMENTO = 2_50
/** Num mês fechado não se lança nada. */
const COM_O_MES_ABERTO = JEITOS.filter(jeito => jeito !== 'sem reabrir')

/** O que alguém recebeu e o que se reteve dele, por onde veio. */
type Dinheiro = Record<string, number>

simular({
  nome: 'Sabido tarde',
  comeca: COMECA,
  async viver({ casa, sorte, balanco }) {
    const { marcar, viverTudo } = criarAgenda(casa)
    const [registrar, folhas, tesouraria] = [abrirRegistro(casa), abrirFolhas(casa), abrirTesouraria(casa)]
    const dinheiro = new Map<string, Dinheiro>()
    function somar(id: string, deOnde: string, centavos: number) {
      const seu = dinheiro.get(id) ?? {}
      dinheiro.set(id, { ...seu, [deOnde]: (seu[deOnde] ?? 0) + centavos })
    }

    /** Responde o que se vai fazer, e quando. */
    function saberTarde(id: string, fato: Fato): string[] {
      const { mes, oQue } = fato
      const jaPaga: Dia = `${proximaCompetencia(mes)}-06`
      const dias = [0, 1, 2].map(() => somarDias(jaPaga, sorte.inteiro(0, diasEntre(jaPaga, ULTIMA_NOTICIA)!))).sort()
      let desfazer = async (): Promise<unknown> => null
      const digitar = async () => {
        desfazer = await registrar(id, fato)
      }
      return dias.map((dia, vez) => {
        const jeito = sorte.um(ehLancamento(oQue) ? COM_O_MES_ABERTO : JEITOS)
        const desfaz = vez === 1
        marcar(dia, '15:00', () => folhas.corrigir(mes, id, desfaz ? () => desfazer() : digitar, jeito))
        return `${dia} ${desfaz ? 'desfaz' : 'digita'} ${oQue} de ${mes}, ${jeito}`
      })
    }

    async function contarODinheiro() {
      for (const { linha } of await casa.ler<{ linha: LinhaDoAdiantamento }>('adiantamentos_fechados_linhas'))
        somar(linha.funcionarioId, 'adiantamentos', linha.centavos)
      for (const [mes, doMes] of folhas.pagas) {
        for (const { funcionarioId, r } of (await doMes.lerPaga()).linhas) {
          const devolvido = somaDe(r.lancamentos, um => (um.natureza === 'estornoIrrfAnterior' ? um.valorCentavos : 0))
          const porDescontar = mes === MESES.at(-1) ? r.descontoAdiado : 0
          const recebido = recebidoPelaLinha(r.liquido, r)
          somar(funcionarioId, mes, recebido + r.inss + r.irrf - devolvido - porDescontar)
        }
        for (const [id, oQue, centavos] of await doMes.corrigirSemReabrir()) {
          // A falta que se soube depois do aumento desconta-se pelo dia de antes dele, e o resto só se mostra.
          const soSeMostra = oQue.startsWith('Diferença salarial — a menor')
          const aFavor = soSeMostra || (ehNatureza(oQue) && NATUREZAS_DO_LANCAMENTO[oQue].lado === 'provento')
          if (soSeMostra || ehNatureza(oQue)) somar(id, `${oQue} de ${mes}`, aFavor ? centavos : -centavos)
        }
      }
    }

    async function admitir(id: string, { salario: salarioCentavos, ferias, vencidas }: Omit<Par, 'fatos'>) {
      await casa.gravar(`funcionarios/${id}`, {
        ...{ nome: id, status: 'Ativo', empresaId: EMPRESA, cargo: 'Porteiro', admissao: '2024-01-10' },
        ...{ salarioCentavos, adiantamentoQuinzenalPct: 40, pontoDesde: COMECA },
        ...{ feriasEmAbertoDesde: vencidas ? '2024-01-10' : '2025-01-10', diasDeFeriasEmAberto: 30 },
      })
      if (!ferias) return
      const feriasId = await tesouraria.marcarFerias(id, ferias)
      marcar(somarDias(ferias.inicio, -3), '12:00', async () => {
        const { liquidoCentavos, inssCentavos, irrfCentavos } = await tesouraria.pagarFerias(id, feriasId)
        somar(id, 'férias', liquidoCentavos + inssCentavos + irrfCentavos)
      })
    }

    await casa.gravar(`empresas/${EMPRESA}`, { nome: 'Alfa', cnpj: '11222333000181' })
    const pares = Array.from({ length: PARES }, () => sortearPar(sorte))
    const historias = pares.map(({ fatos, ...par }, i) => {
      for (const id of [`cedo${i}`, `tarde${i}`]) marcar(COMECA, '12:00', () => admitir(id, par))
      for (const fato of fatos) marcar(`${fato.mes}-01`, '12:00', () => registrar(`cedo${i}`, fato))
      return fatos.flatMap(fato => saberTarde(`tarde${i}`, fato))
    })
    for (const mes of MESES) {
      marcar(`${mes}-20`, '12:00', () => pagarAdiantamento(mes))
      marcar(`${proximaCompetencia(mes)}-03`, '12:00', () => folhas.fechar(mes))
    }
    marcar(NO_FIM, '12:00', contarODinheiro)
    await viverTudo()

    for (const [i, historia] of historias.entries()) {
      const [cedo, tarde] = [`cedo${i}`, `tarde${i}`].map(id => dinheiro.get(id)!) as [Dinheiro, Dinheiro]
      const aMais = somaDe(Object.values(tarde), Number) - somaDe(Object.values(cedo), Number)
      const certo = Math.abs(aMais) <= ARREDONDAMENTO
      const oQue = `tarde${i} tem ${formatarCentavos(aMais)} a mais: ${JSON.stringify({ historia, tarde, cedo })}`
      balanco.anotar('O mesmo dinheiro', certo ? 'certas' : 'erradas', oQue, aMais)
    }
  },
})
