import type { Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { APAGAR } from '@/cadastro/servidor/fichas'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { Lotacao, RegistroExterno } from '@/escalas/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { corrigeOPonto } from '../../frequencia/acessoDaFrequencia'
import { agruparTurnos } from '../../frequencia/turnosDeBatidas'
import type { Ponto } from '../../tipos'
import { soVeOsSeusLotes } from '../acessoDosLotes'
import { JORNADA_MAIS_LONGA_MIN } from '../importar/tiposDasBatidas'
import { NOMES_DOS_LOTES, resumoDoLote } from '../resumoDoLote'
import type { LoteDePonto } from '../tipos'
import { id, lerMesesFechados, motivo } from './comum'

const AVISOS_GUARDADOS = 50

/** Tira de uma pessoa o que o lote lhe deu fora dos meses fechados; devolve aqueles em que algo ficou. */
type Tirar = (t: Transacao, colecao: string, loteId: string, dela: Filtro, fechados: Mes[]) => Promise<Mes[]>

function trechoNoMes(periodo: RegistroExterno, mes: Mes): RegistroExterno[] {
  const inicio = [periodo.inicio, `${mes}-01`].sort()[1]!
  const fim = [periodo.fim, ultimoDiaDoMes(mes)].sort()[0]!
  return inicio <= fim ? [{ ...periodo, inicio, fim }] : []
}

const tirarPeriodos: Tirar = async (t, escalas, loteId, dela, fechados) => {
  const ficaram: Mes[] = []
  for (const { id, registroExterno = [] } of await t.buscar<Lotacao>(escalas, { filtros: [dela] })) {
    const doLote = registroExterno.filter(periodo => periodo.loteId === loteId)
    if (!doLote.length) continue
    const pagos = doLote.flatMap(periodo => fechados.flatMap(mes => trechoNoMes(periodo, mes)))
    t.atualizar(`${escalas}/${id}`, {
      registroExterno: [...registroExterno.filter(p => !doLote.includes(p)), ...pagos],
    })
    ficaram.push(...pagos.map(({ inicio }) => inicio.slice(0, 7)))
  }
  return ficaram
}

const tirarBatidas: Tirar = async (t, pontos, loteId, dela, fechados) => {
  const batidas = await t.buscar<Ponto>(pontos, { filtros: [dela, ['loteImportacaoId', '==', loteId]] })
  // A saída do dia 1º foi paga com o mês em que o turno começou.
  const pagos = agruparTurnos(batidas, JORNADA_MAIS_LONGA_MIN).filter(({ dia }) => fechados.includes(dia.slice(0, 7)))
  const ficam = new Set(pagos.flatMap(({ marks }) => marks.map(({ id }) => id)))
  for (const { id } of batidas) if (!ficam.has(id)) t.apagar(`${pontos}/${id}`)
  for (const { id, data, metodo, acertadaPor } of await t.buscar<Ponto>(pontos, {
    filtros: [dela, ['acertadaPor.loteId', '==', loteId]],
  }))
    if (metodo === 'importado' && !fechados.includes(diaNoFuso(data).slice(0, 7)))
      t.atualizar(`${pontos}/${id}`, { tipo: acertadaPor!.antes, acertadaPor: APAGAR })
  return pagos.map(({ dia }) => dia.slice(0, 7))
}

/** Pelo que está gravado, e não pela lista do lote: fichas se juntam, e os períodos seguem a pessoa a novas lotações. */
async function quemTemAlgoDoLote({ banco }: Contexto, colecao: string, { id, tipo }: LoteDePonto): Promise<string[]> {
  const pessoas = new Set<string>()
  // De quem o DP já apagou as batidas deste lote, ficam as que ele acertou.
  const buscas: Filtro[][] =
    tipo === 'importacao' ? [[['loteImportacaoId', '==', id]], [['acertadaPor.loteId', '==', id]]] : [[]]
  for (const filtros of buscas)
    for await (const pagina of banco.paginas<Lotacao>(colecao, { filtros }))
      for (const { funcionarioId, registroExterno } of pagina)
        if (tipo === 'importacao' || registroExterno?.some(({ loteId }) => loteId === id)) pessoas.add(funcionarioId)
  return [...pessoas]
}

/** Marca antes de tirar, para que uma gravação ainda em curso pare; o que sobrar se desfaz chamando de novo. */
export default funcao({
  entrada: z.object({ loteId: id, motivo }),
  quem: corrigeOPonto,
  async executar({ loteId, motivo }, contexto): Promise<{ avisos: string[] }> {
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    const caminho = `${raiz}/pontos_lotes/${loteId}`
    const lote = await banco.ler<LoteDePonto>(caminho)
    if (!lote || (soVeOsSeusLotes(ator) && lote.porUid !== ator.uid))
      throw new ErroDaNuvem('not-found', 'Não achei este lote.')
    if (lote.desfeito?.inteiro) return { avisos: [] }
    const [colecao, tirar] =
      lote.tipo === 'externo' ? [`${raiz}/escalas`, tirarPeriodos] : [`${raiz}/pontos`, tirarBatidas]
    await conferirLimites(contexto, { pessoa: await quemTemAlgoDoLote(contexto, colecao, lote) })

    const desfeito = { porUid: ator.uid, porNome: ator.nome, em: agoraEmISO(), motivo, inteiro: false, avisos: [] }
    const marca = banco.lote().atualizar(caminho, { desfeito })
    const resumo = `${resumoDoLote(lote)}: desfeito`
    anotarAcaoNaTrilha(marca, ator, {
      colecao: 'pontos_lotes',
      docId: loteId,
      alvo: NOMES_DOS_LOTES[lote.tipo],
      resumo,
    })
    await banco.escrever(marca)

    const avisos: string[] = []
    for (const funcionarioId of await quemTemAlgoDoLote(contexto, colecao, lote)) {
      const ficha = (await banco.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)) ?? undefined
      const ficaram = await banco.transacao(async t => {
        const fechados = (await lerMesesFechados(t, raiz, lote))(ficha)
        return tirar(t, colecao, loteId, ['funcionarioId', '==', funcionarioId], fechados)
      })
      for (const mes of new Set(ficaram))
        avisos.push(
          `${ficha?.nome ?? funcionarioId}: a folha de ${mesBr(mes)} está fechada, e esse mês ficou como estava`,
        )
    }
    await banco.atualizar(caminho, {
      desfeito: { ...desfeito, inteiro: !avisos.length, avisos: avisos.slice(0, AVISOS_GUARDADOS) },
    })
    return { avisos }
  },
})
