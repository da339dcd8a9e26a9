import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { conforme, MUNDO } from '../mundos'
import type { Marcar, Vida } from '../paraTestes'
import { type Atos, comAlguem, naPrateleira } from './atos'
import type { Balcao, Linha } from './balcao'
import { CENTRAL, enxovalDe, ITENS, itemDe, type Pessoa, POSTOS, SUL, tamanhoDe } from './mundo'
import type { Verdade } from './verdade'

/* Quem se veste, troca, perde, leva emprestado, muda de posto e devolve ao sair; e quem cobre um posto por um dia. */

interface Pecas {
  vida: Vida
  balcao: Balcao
  verdade: Verdade
  atos: Atos
  marcar: Marcar
  /** Daí em diante já ninguém repõe as prateleiras. */
  ultimo: Dia
}

export function criarGente({ vida, balcao, verdade, atos, marcar, ultimo }: Pecas) {
  const { sorte, balanco, casa } = vida
  /** O que cada um levou emprestado, e até quando. */
  const prazos = new Map<string, Dia>()
  /** Quando cada um recebeu por último cada coisa. */
  const entregas = new Map<string, Dia>()
  const onde = ({ posto }: Pessoa) => (posto === 'doca' ? SUL : CENTRAL)
  const destinoDe = ({ id }: Pessoa) => ({ tipo: 'pessoa', funcionarioId: id }) as const
  const noTamanho = (pessoa: Pessoa, itemId: string, quantidade = 1): Linha => ({
    ...{ itemId, quantidade, tamanho: tamanhoDe(pessoa, itemId) },
  })
  const tem = ({ id }: Pessoa, linha: Pick<Linha, 'itemId' | 'tamanho'>) => verdade.ha(comAlguem(id, linha))
  /** Só sai o que lá está. */
  const oQueHa = (localId: string, linhas: readonly Linha[]): Linha[] =>
    linhas.flatMap(linha => {
      const quantidade = Math.min(linha.quantidade, verdade.ha(naPrateleira(localId, linha)))
      return quantidade > 0 ? { ...linha, quantidade } : []
    })

  async function entregar(pessoa: Pessoa, linhas: readonly Linha[], motivo: string) {
    const localId = onde(pessoa)
    const saem = oQueHa(localId, linhas)
    await atos.fazer({ tipo: 'saida', localId, destino: destinoDe(pessoa), motivo, linhas: saem })
    for (const linha of saem) entregas.set(comAlguem(pessoa.id, linha), hoje())
    return saem
  }
  function devolver(pessoa: Pessoa, linhas: readonly Linha[]) {
    const seu = onde(pessoa)
    // Há quem devolva no armazém que lhe fica a caminho de casa, e não naquele de onde levou.
    const localId = MUNDO === 'dificil' && sorte.chance(0.4) ? (seu === SUL ? CENTRAL : SUL) : seu
    return atos.fazer({ tipo: 'devolucao', localId, destino: destinoDe(pessoa), linhas })
  }

  const trabalha = ({ sai }: Pessoa) => !sai || sai > hoje()

  async function vestir(pessoa: Pessoa) {
    const falta = enxovalDe(pessoa).flatMap(({ itemId, quantidade }) => {
      const linha = noTamanho(pessoa, itemId)
      const quantos = quantidade - tem(pessoa, linha)
      return quantos > 0 ? { ...linha, quantidade: quantos } : []
    })
    if (!trabalha(pessoa) || !falta.length || hoje() > ultimo) return
    await entregar(pessoa, falta, 'admissao')
    marcar(somarDias(hoje(), 6), '09:10', () => vestir(pessoa))
  }

  /** O supervisor pede, o almoxarife separa o que há, e entrega-se no dia seguinte. */
  async function vestirPorRequisicao(pessoa: Pessoa) {
    const localId = onde(pessoa)
    const { id, pedidas } = await balcao.requisitar(pessoa.id, localId, enxovalDe(pessoa), linha =>
      Math.max(0, Math.min(linha.quantidade, verdade.consta(naPrateleira(localId, linha)))),
    )
    for (const { itemId, tamanho } of pedidas) conferirTamanho(pessoa, itemId, tamanho)
    const atender = async () => {
      const faltam = await balcao.porEntregar(id)
      if (!trabalha(pessoa) && faltam.length) return balcao.cancelarRequisicao(id)
      const linhas = oQueHa(localId, sorte.chance(0.3) ? faltam.slice(0, 1) : faltam)
      const entrega = { tipo: 'saida', localId, destino: destinoDe(pessoa), motivo: 'admissao', linhas } as const
      await atos.fazer({ ...entrega, requisicaoId: id })
      for (const linha of linhas) entregas.set(comAlguem(pessoa.id, linha), hoje())
      if (faltam.length > linhas.length) marcar(somarDias(hoje(), 4), '15:20', atender)
    }
    marcar(somarDias(hoje(), 1), '09:40', atender)
    marcar(somarDias(hoje(), 12), '09:45', () => vestir(pessoa))
  }

  function conferirTamanho(pessoa: Pessoa, itemId: string, proposto: string | null) {
    const certo = tamanhoDe(pessoa, itemId)
    const oQue = `${itemDe(itemId).nome} de ${pessoa.id}: ${proposto} em vez de ${certo}`
    balanco.anotar('tamanho proposto', proposto === certo ? 'certas' : proposto ? 'erradas' : 'abertas', oQue)
  }

  async function admitir(pessoa: Pessoa) {
    const { id, posto, medidas, entra, porDiaria } = pessoa
    const ficha = { nome: `Pessoa ${id}`, matricula: id, status: 'Ativo', empresaId: 'alfa', admissao: entra }
    await casa.gravar(`funcionarios/${id}`, {
      ...ficha,
      vinculo: porDiaria ? 'Freelancer' : 'CLT - Prazo Indeterminado',
    })
    await casa.gravar(`escalas/${id}`, { funcionarioId: id, postoId: posto, status: 'Ativo' })
    if (porDiaria) return
    await casa.gravar(`almox_pessoas/${id}`, medidas)
    for (const { itemId } of enxovalDe(pessoa))
      conferirTamanho(pessoa, itemId, await balcao.tamanhoProposto(itemId, destinoDe(pessoa)))
    await (sorte.chance(0.35) ? vestirPorRequisicao(pessoa) : vestir(pessoa))
  }

  /** A nova escreve-se muitas vezes antes da velha. */
  async function trocar(pessoa: Pessoa, velha: Linha, nova: Linha, motivo: string) {
    if (tem(pessoa, velha) < 1 || !oQueHa(onde(pessoa), [nova]).length) return
    const passos = [() => entregar(pessoa, [nova], motivo), () => devolver(pessoa, [velha])]
    for (const passo of sorte.chance(0.5) ? passos : passos.reverse()) await passo()
  }

  const gastar = (pessoa: Pessoa) => {
    const gasta = noTamanho(pessoa, sorte.um(enxovalDe(pessoa)).itemId)
    const estado = sorte.chance(0.7) ? 'descarte' : 'danificado'
    return trocar(pessoa, { ...gasta, estado }, gasta, 'desgaste')
  }

  async function mudarDeTamanho(pessoa: Pessoa) {
    const { itemId } = sorte.um(enxovalDe(pessoa))
    const { medida, grade } = itemDe(itemId)
    const antes = noTamanho(pessoa, itemId)
    pessoa.medidas = { ...pessoa.medidas, [medida!]: sorte.um(grade!.filter(um => um !== antes.tamanho)) }
    await casa.gravar(`almox_pessoas/${pessoa.id}`, pessoa.medidas)
    conferirTamanho(pessoa, itemId, await balcao.tamanhoProposto(itemId, destinoDe(pessoa)))
    await trocar(pessoa, antes, noTamanho(pessoa, itemId), 'tamanho')
  }

  async function perder(pessoa: Pessoa) {
    const perdida = noTamanho(pessoa, sorte.um(enxovalDe(pessoa)).itemId)
    if (tem(pessoa, perdida) >= 1) await entregar(pessoa, [perdida], 'extravio')
  }

  /** Devolve o que no posto novo não se veste, e recebe o que lá falta. */
  async function mudarDePosto(pessoa: Pessoa) {
    const vestia = enxovalDe(pessoa)
    pessoa.posto = sorte.um(POSTOS.filter(posto => posto !== pessoa.posto))
    await casa.gravar(`escalas/${pessoa.id}`, { postoId: pessoa.posto })
    const sobra = vestia.flatMap(({ itemId }) => {
      const linha = noTamanho(pessoa, itemId)
      const precisa = enxovalDe(pessoa).find(um => um.itemId === itemId)?.quantidade ?? 0
      const quantidade = tem(pessoa, linha) - precisa
      return quantidade > 0 ? { ...linha, quantidade } : []
    })
    await devolver(pessoa, sobra)
    await vestir(pessoa)
  }

  /** Quem trabalha por diária não recebe uniforme em seu nome: entrega-se ao posto, e de lá volta, quase sempre. */
  async function cobrir(pessoa: Pessoa) {
    const localId = onde(pessoa)
    const destino = { tipo: 'posto', postoId: pessoa.posto, nome: pessoa.posto } as const
    const linhas = oQueHa(localId, [noTamanho(pessoa, 'camisa'), noTamanho(pessoa, 'calca')])
    await atos.fazer({ tipo: 'saida', localId, destino, motivo: 'uso', linhas })
    if (sorte.chance(0.9))
      marcar(somarDias(hoje(), sorte.inteiro(0, 2)), '19:20', () =>
        atos.fazer({ tipo: 'devolucao', localId, destino, linhas }),
      )
  }

  async function levarEmprestado(pessoa: Pessoa) {
    const itemId = sorte.um(['lanterna', 'chave'])
    const linha = noTamanho(pessoa, itemId)
    const lugar = comAlguem(pessoa.id, linha)
    if (tem(pessoa, linha) || !(await entregar(pessoa, [linha], 'uso')).length) return
    const dias = itemDe(itemId).devolucaoDias!
    prazos.set(lugar, somarDias(hoje(), dias))
    marcar(somarDias(hoje(), sorte.inteiro(1, Math.round(dias * 1.5))), '17:10', async () => {
      if (trabalha(pessoa) && tem(pessoa, linha)) await devolver(pessoa, [linha])
    })
  }

  /** No último dia traz-se quase tudo; uma parte do resto aparece depois. */
  async function sair(pessoa: Pessoa) {
    const comEla = ITENS.filter(({ natureza }) => natureza !== 'consumo').flatMap(({ id: itemId, grade }) =>
      (grade ?? [null]).flatMap(tamanho => {
        const quantidade = tem(pessoa, { itemId, tamanho })
        return quantidade > 0 ? { itemId, tamanho, quantidade } : []
      }),
    )
    const esquecidas = comEla.filter(() => sorte.chance(0.2))
    const trazidas = comEla
      .filter(linha => !esquecidas.includes(linha))
      .map(linha => ({ ...linha, estado: sorte.chance(0.7) ? ('bom' as const) : ('danificado' as const) }))
    await devolver(pessoa, trazidas)
    await casa.gravar(`funcionarios/${pessoa.id}`, { status: 'Desligado', desligamentoEm: hoje() })
    const encerradaEm = somarDias(hoje(), 1)
    await casa.gravar(`escalas/${pessoa.id}`, { status: 'Inativo', alteracaoDaEscala: { encerradaEm } })
    if (sorte.chance(0.4)) marcar(somarDias(hoje(), sorte.inteiro(2, 15)), '11:15', () => devolver(pessoa, esquecidas))
  }

  const ACASOS = [
    [conforme(0.004, 0.01), gastar],
    [conforme(0.0015, 0.003), mudarDeTamanho],
    [conforme(0.0015, 0.008), perder],
    [conforme(0.002, 0.006), mudarDePosto],
    [conforme(0.006, 0.012), levarEmprestado],
  ] as const
  const POR_DIARIA = [
    [0.08, cobrir],
    [0.01, levarEmprestado],
  ] as const

  return {
    prazos,
    entregas,
    /** O que hoje acontece a uma pessoa. */
    viverODia(pessoa: Pessoa) {
      if (pessoa.entra === hoje()) marcar(hoje(), '08:30', () => admitir(pessoa))
      else if (pessoa.sai === hoje()) marcar(hoje(), '16:40', () => sair(pessoa))
      else if (pessoa.entra < hoje() && trabalha(pessoa))
        for (const [quantas, acontecer] of pessoa.porDiaria ? POR_DIARIA : ACASOS)
          if (sorte.chance(quantas * (vida.inteira ? 1 : 4)))
            marcar(hoje(), `${sorte.inteiro(10, 16)}:${sorte.inteiro(10, 59)}`, async () => {
              if (trabalha(pessoa)) await acontecer(pessoa)
            })
    },
  }
}
