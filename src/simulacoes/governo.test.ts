import { afterAll } from 'vitest'
import { type Dia, diasDoMes, diasEntre, mesesEntre, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { soDigitos } from '@/data/texto/basico'
import { abrirGovernoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import { abrirCentral } from './governo/central'
import { CARGO_DE_QUEM_SOBE, dadosPessoais, montarEmpresa } from './governo/empresa'
import { atosDoEngano, enganoDe } from './governo/enganos'
import { atosDasFerias, canceladasDe } from './governo/ferias'
import { atosDaLicenca, licencaDe } from './governo/licencas'
import { abrirRegistro } from './governo/registro'
import { saidaDe } from './governo/saidas'
import { ASSUNTOS, diferencas, type Pessoa } from './governo/verdade'
import { conforme, PERIODO } from './mundos'
import { simular } from './paraTestes'
import { type Ato, abrirEscritorio } from './salarios/escritorio'
import { criarVidas, type Vida } from './salarios/mundo'
import { abrirTesouraria } from './salarios/pagamentos'

/* O que o governo sabe de quem trabalha, dia a dia, só pelos eventos que aceitou, contra o que aconteceu. */

const { comeca: COMECA, acaba } = PERIODO

const governo = await abrirGovernoDeTeste()
afterAll(() => governo.fechar())

type Responder = typeof governo.responder
const atende: Responder = (_, processar) => processar()
const caiAntes: Responder = () => 'derrubar'
const caiDepoisDeReceber: Responder = (_, processar) => processar() && 'derrubar'
const DIAS_DO_GOVERNO = [...Array.from({ length: 18 }, () => atende), caiAntes, caiDepoisDeReceber]

/** As vidas de quem a folha paga, com o que só ao governo interessa. */
function daPessoa(sorte: Sorteio, periodo: Periodo, vida: Vida): Pessoa {
  const cpf = soDigitos(cpfDeExemplo(sorte))
  // Sem relógio de ponto, todos os dias contam.
  const semMais = {
    ...vida,
    saida: undefined,
    turnos: [],
    cpf,
    licenca: null,
    engano: null,
    promocao: null,
    passagem: null,
    canceladas: [],
  }
  const mudou = vida.salario.length + vida.posto.length + vida.periculosidade.length > 3
  // Há quem comece a trabalhar antes de alguém lhe fazer a ficha.
  if (vida.admissao > periodo.de && !mudou && sorte.chance(0.5))
    return { ...semMais, ausencias: [], registrada: somarDias(vida.admissao, sorte.inteiro(1, 50)) }
  const licenca = licencaDe(sorte, vida, periodo)
  const engano = enganoDe(sorte, vida, periodo)
  const saida = saidaDe(sorte, vida)
  const canceladas = canceladasDe(sorte, vida.ferias)
  const desde = somarDias(periodo.de, sorte.inteiro(5, diasEntre(periodo.de, periodo.ate)! - 5))
  const fica = !vida.saida && desde > somarDias(vida.admissao, 10)
  // O primeiro dia em que se regista alguma coisa é o segundo.
  const depoisDeComecar = (dia: Dia) => [dia, somarDias(periodo.de, 1)].sort()[1]!
  const sobe = fica && !engano && !mudou && sorte.chance(0.3)
  return {
    ...semMais,
    ...{ ...saida, licenca, engano, canceladas },
    ferias: saida.ferias.filter(({ inicio }) => !canceladas.some(umas => umas.inicio === inicio)),
    promocao: sobe ? { desde, sabe: somarDias(desde, sorte.um([0, 0, 3, 25])) } : null,
    passagem:
      fica && sorte.chance(0.15) ? { desde, sabe: depoisDeComecar(somarDias(desde, sorte.um([-10, 0, 5]))) } : null,
    ausencias: licenca ? [] : vida.ausencias,
  }
}

simular({
  nome: 'O que o governo sabe',
  comeca: COMECA,
  mundos: ['dificil', 'virada'],
  ajustes: { variaveis: governo.variaveis },
  async viver({ casa, sorte, balanco, inteira }) {
    const [quantas, ate] = inteira ? [60, acaba] : [conforme(12, 28), somarDias(COMECA, 58)]
    const periodo = { de: COMECA, ate }
    const pessoas = criarVidas(sorte, { ...periodo, quantas }).map(vida => daPessoa(sorte, periodo, vida))
    governo.responder = atende
    await montarEmpresa(casa)
    const escritorio = await abrirEscritorio(casa, pessoas, ({ id, posto }) => ({
      ...dadosPessoais(pessoas.find(pessoa => pessoa.id === id)!.cpf, posto[0]!.valor, sorte.chance(0.5)),
      ...(sorte.chance(0.1) && { nome: 'Maria S. Lima' }),
      pontoDesde: somarDias(ate, 1),
    }))
    const [central, tesouraria, registro] = [abrirCentral(casa), abrirTesouraria(casa), abrirRegistro(governo)]
    await central.ligar(pessoas.filter(({ admissao }) => admissao <= COMECA).map(({ id }) => id))

    for (const { id, ferias, canceladas, saida, licenca, engano, promocao, passagem } of pessoas) {
      if (licenca) escritorio.marcar(...atosDaLicenca(casa, id, licenca))
      if (engano) escritorio.marcar(...atosDoEngano(casa, id, engano, escritorio.mudarContrato))
      if (promocao)
        escritorio.marcar({
          dia: promocao.sabe,
          fazer: () => escritorio.mudarContrato(id, promocao.desde, { cargo: CARGO_DE_QUEM_SOBE }),
        })
      if (passagem)
        escritorio.marcar({
          dia: passagem.sabe,
          fazer: () => central.passarAFilial(id, somarDias(passagem.desde, -1)),
        })
      if (saida) escritorio.marcar({ dia: saida.registada, fazer: () => tesouraria.acertar(id, saida) })
      const antesDeSair = ({ dia }: Ato) => !saida || dia < saida.registada
      for (const umas of ferias) escritorio.marcar(...atosDasFerias(tesouraria, id, umas).filter(antesDeSair))
      for (const umas of canceladas) escritorio.marcar(...atosDasFerias(tesouraria, id, umas, umas.cancela))
    }
    const meses = mesesEntre(COMECA.slice(0, 7), ate.slice(0, 7))
    const dias = meses.flatMap(diasDoMes)
    // Há dias em que ninguém abre a Central, e dias em que o governo não responde.
    for (const dia of dias)
      escritorio.marcar({
        dia,
        fazer() {
          governo.responder = sorte.um(DIAS_DO_GOVERNO)
          return central.manha(sorte.chance(0.6))
        },
      })

    for (const mes of meses) {
      await escritorio.viverAte(diasDoMes(mes).at(-1)!)
      for (const recusa of registro.ouvir()) balanco.anotar('Eventos', 'erradas', recusa)
      const prazos = await central.prazos()
      const vividos = dias.filter(dia => dia <= hoje())
      for (const pessoa of pessoas) {
        const achadas = diferencas(pessoa, registro.sobre(pessoa.cpf), vividos)
        const prazo = prazos.get(pessoa.id)
        // A admissão informa-se na véspera, e do que ficou sem resposta ninguém sabe se chegou.
        if (!achadas.size && pessoa.admissao <= hoje() && !prazo?.includes('o envio falhou'))
          balanco.anotar('Prazos do DP', prazo ? 'acusacoes' : 'certas', `${pessoa.id}, ${hoje()}: ${prazo}`)
        for (const assunto of ASSUNTOS) {
          const achada = achadas.get(assunto)
          const oQue = `${pessoa.id}, ${hoje()}: ${achada}; ${prazo ?? 'nada em "Prazos do DP"'}`
          balanco.anotar(assunto, achada ? (prazo ? 'abertas' : 'erradas') : 'certas', oQue)
        }
      }
    }
  },
})
