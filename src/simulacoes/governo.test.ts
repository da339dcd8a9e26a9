import { afterAll } from 'vitest'
import { type Dia, diasDoMes, mesesEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import { soDigitos } from '@/data/texto/basico'
import { abrirGovernoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import { abrirCentral } from './governo/central'
import { CARGO, CNPJ, dadosPessoais, montarEmpresa, sindicatoDe, trabalhaDeNoite } from './governo/empresa'
import { abrirRegistro, type Contrato } from './governo/registro'
import { simular } from './paraTestes'
import { abrirEscritorio } from './salarios/escritorio'
import { criarVidas, deFerias, naData, noContrato, type Vida } from './salarios/mundo'
import { abrirTesouraria } from './salarios/pagamentos'

/* O que o governo sabe de quem trabalha, dia a dia, só pelos eventos que aceitou, contra o que aconteceu. */

const COMECA = '2026-01-01'
const FERIAS = '15'

const governo = await abrirGovernoDeTeste()
afterAll(() => governo.fechar())

/** O que o escritório já sabe que foi verdade num dia. */
function verdade(vida: Vida, dia: Dia): Contrato | null {
  if (!noContrato(vida, dia)) return null
  const posto = naData(vida.posto, dia, hoje())
  return {
    Salário: (naData(vida.salario, dia, hoje()) / 100).toFixed(2),
    Cargo: CARGO,
    Local: soDigitos(CNPJ),
    Sindicato: sindicatoDe(posto.id),
    Noturno: trabalhaDeNoite(posto) ? 'S' : 'N',
    Afastamento: deFerias(vida, dia) ? FERIAS : '',
  }
}

/** O primeiro dia de cada diferença, pelo que ela é. */
function diferencas(certo: (dia: Dia) => Contrato | null, dito: (dia: Dia) => Contrato | null, dias: readonly Dia[]) {
  const achadas = new Map<string, string>()
  for (const dia of dias) {
    const [devia, dele] = [certo(dia), dito(dia)]
    const comparar = (assunto: string, agora: unknown, era: unknown) =>
      agora === era || achadas.has(assunto) || achadas.set(assunto, `em ${dia}, ${agora} em vez de ${era}`)
    comparar('Emprego', !!dele, !!devia)
    if (devia && dele)
      for (const assunto in devia) comparar(assunto, dele[assunto as keyof Contrato], devia[assunto as keyof Contrato])
  }
  return achadas
}

const ASSUNTOS = ['Emprego', 'Salário', 'Cargo', 'Local', 'Sindicato', 'Noturno', 'Afastamento']

simular({
  nome: 'O que o governo sabe',
  comeca: COMECA,
  ajustes: { variaveis: governo.variaveis },
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, '2026-12-31'] : [12, '2026-02-28']
    const meses = mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))
    const dias = meses.flatMap(diasDoMes)
    // Sem relógio de ponto, todos os dias contam: o governo não quer saber deles.
    const vidas = criarVidas(sorte, { de: COMECA, ate, quantas }).map(vida => ({ ...vida, turnos: [] }))
    const cpfs = new Map(vidas.map(({ id }) => [id, soDigitos(cpfDeExemplo(sorte))]))
    await montarEmpresa(casa)
    const escritorio = await abrirEscritorio(casa, vidas, ({ id, posto }) => ({
      ...dadosPessoais(cpfs.get(id)!, posto[0]!.valor),
      pontoDesde: somarDias(ate, 1),
    }))
    const [central, tesouraria, registro] = [abrirCentral(casa), abrirTesouraria(casa), abrirRegistro(governo)]

    await central.ligar(vidas.filter(({ admissao }) => admissao <= COMECA).map(({ id }) => id))
    for (const { id, ferias, saida } of vidas) {
      for (const umas of ferias)
        escritorio.marcar({
          dia: somarDias(umas.inicio, -32),
          async fazer() {
            const feriasId = await tesouraria.marcarFerias(id, umas)
            escritorio.marcar({ dia: somarDias(umas.inicio, -3), fazer: () => tesouraria.pagarFerias(id, feriasId) })
          },
        })
      if (saida) escritorio.marcar({ dia: somarDias(saida.dia, 2), fazer: () => tesouraria.acertar(id, saida) })
    }
    escritorio.marcar(...dias.map(dia => ({ dia, fazer: central.atender })))

    for (const mes of meses) {
      await escritorio.viverAte(diasDoMes(mes).at(-1)!)
      for (const recusa of registro.ouvir()) balanco.anotar('Eventos', 'erradas', recusa)
      const prazos = await central.prazos()
      const vividos = dias.filter(dia => dia <= hoje())
      for (const vida of vidas) {
        const achadas = diferencas(dia => verdade(vida, dia), registro.sobre(cpfs.get(vida.id)!), vividos)
        const prazo = prazos.get(vida.id)
        for (const assunto of ASSUNTOS) {
          const achada = achadas.get(assunto)
          const oQue = `${vida.id}, ${hoje()}: ${achada}; ${prazo ?? 'nada em "Prazos do DP"'}`
          balanco.anotar(assunto, achada ? (prazo ? 'abertas' : 'erradas') : 'certas', oQue)
        }
      }
    }
  },
})
