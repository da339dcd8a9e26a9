import { fichaDeHoje, type PosseGuardada, possesDeHoje } from '@/almoxarifado/saldos/posseGuardada'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { comAlguem, criarAtos } from './almoxarifado/atos'
import { abrirBalcao } from './almoxarifado/balcao'
import { abrirCompras } from './almoxarifado/compras'
import { criarGente } from './almoxarifado/gente'
import { BOTINA_DURA, criarPessoas, ITENS, itemDe, POSTOS, SUL } from './almoxarifado/mundo'
import { criarPrateleiras } from './almoxarifado/prateleiras'
import { criarVerdade } from './almoxarifado/verdade'
import { criarAgenda, simular, type Vida } from './paraTestes'

/*
 * Um ano de material: compras que chegam aos poucos, uniformes de quem entra, muda de posto ou trabalha por diária, trocas, perdas,
 * empréstimos, o que volta de quem sai, e as contagens. A verdade é o que está em cada prateleira e nas mãos de cada um; o que ninguém
 * escreveu só uma contagem o pode achar.
 */

const COMECA = '2026-01-05'

async function viver(vida: Vida) {
  const { casa, sorte, balanco, inteira } = vida
  const dias = inteira ? 350 : 45
  const { marcar, viverTudo } = criarAgenda(casa)

  await casa.gravar(`almox_locais/${SUL}`, { nome: 'Base Sul', tipo: 'almoxarifado' })
  await casa.gravar('clientes/c', { nome: 'Condomínio' })
  for (const id of POSTOS) await casa.gravar(`postos/${id}`, { nome: id, clienteId: 'c' })
  for (const { id, preco: _, medida: __, ...item } of ITENS) await casa.gravar(`almox_itens/${id}`, item)

  const verdade = criarVerdade()
  const balcao = abrirBalcao(vida)
  const compras = await abrirCompras(vida)
  const atos = criarAtos(vida, balcao, verdade, marcar)
  const ultimo = somarDias(COMECA, dias)
  const pecas = { vida, balcao, compras, verdade, atos, marcar, ultimo }
  const [gente, prateleiras] = [criarGente(pecas), criarPrateleiras(pecas)]
  const pessoas = criarPessoas(sorte, inteira ? 45 : 12, somarDias(COMECA, 14), dias - 14)

  /** O que cada um tem de devolver, e a botina que já devia ter trocado. */
  async function conferirPosses() {
    const guardadas = await casa.ler<PosseGuardada>('almox_posses')
    const posses = possesDeHoje(guardadas, hoje())
    for (const { id, posto } of pessoas.filter(um => atos.emDia(um.id))) {
      const guardada = guardadas.find(uma => uma.id === `pessoa_${id}`)
      for (const { item, itemId, tamanho, trocaVencida } of guardada ? fichaDeHoje(guardada, hoje()) : []) {
        const recebeu = gente.entregas.get(comAlguem(id, { itemId, tamanho }))
        const gasta = somarDias(recebeu!, BOTINA_DURA) < hoje()
        if (trocaVencida)
          balanco.anotar('troca vencida', gasta ? 'certas' : 'acusacoes', `${item} de ${id}, ${recebeu}`)
      }
      if (guardada?.posses.some(({ comEle }) => comEle)) {
        const { postoId } = guardada.destino
        const oQue = `${hoje()} ${id}: ${postoId} em vez de ${posto}`
        balanco.anotar('quem o cobra', postoId === posto ? 'certas' : 'erradas', oQue)
      }
    }
    for (const id of [...pessoas.map(um => um.id), ...POSTOS].filter(atos.emDia))
      for (const { id: itemId, grade } of ITENS)
        for (const tamanho of grade ?? [null]) {
          const lugar = comAlguem(id, { itemId, tamanho })
          const posse = posses.find(um => um.destinoId === id && um.itemId === itemId && um.tamanho === tamanho)
          const [comEle, devia] = [posse?.comEle ?? 0, verdade.consta(lugar)]
          if (!comEle && !devia) continue
          const resposta = comEle === devia ? 'certas' : comEle > devia ? 'acusacoes' : 'erradas'
          const centavos = Math.round((comEle - devia) * itemDe(itemId).preco)
          balanco.anotar('com quem está', resposta, `${hoje()} ${lugar}: ${comEle} em vez de ${devia}`, centavos)
          const prazo = gente.prazos.get(lugar)
          if (prazo && comEle)
            balanco.anotar(
              'atraso',
              posse!.atrasado === prazo < hoje() ? 'certas' : posse!.atrasado ? 'acusacoes' : 'erradas',
              `${hoje()} ${lugar}: devia voltar até ${prazo}`,
            )
        }
  }

  const amanhecer = async (dia: Dia) => {
    prateleiras.viverODia(dia, diaDaSemana(dia))
    for (const pessoa of pessoas) gente.viverODia(pessoa)
    if (dia.endsWith('-28')) marcar(dia, '19:00', conferirPosses)
  }
  for (let dia = COMECA; dia <= ultimo; dia = somarDias(dia, 1)) marcar(dia, '07:00', () => amanhecer(dia))

  await viverTudo()
  await conferirPosses()
  await prateleiras.conferir()
  await prateleiras.conferirContas()
  await prateleiras.conferirConsumo()
}

simular({ nome: 'almoxarifado', comeca: COMECA, viver, mundos: ['dificil'] })
