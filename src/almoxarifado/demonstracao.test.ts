/*
 * Generates the whole demonstration for a given day and checks that the stockroom in it looks
 * plausible. It replays the movements to prove no balance goes below zero, then runs the program's
 * own rules for exchanges, returns and asset alerts over the same documents. Each of those three
 * lists must come out short, but not empty.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { instanteDoDia } from '@/data/calendario/fuso'
import { alertasDoAtivo } from './bens/alertas'
import { definicoesDosTipos } from './bens/definicoesDosTipos'
import { acharTipoDoCatalogo, camposDoTipo, vencimentosDosCampos } from './bens/fichaTecnica'
import { fichasDeEpiPorPessoa } from './dados/quemTemOQue'
import { type PosseGuardada, possesDeHoje } from './saldos/posseGuardada'
import type { Ativo } from './tipos'
import type { MovimentoDoAlmoxarifado } from './tiposDoMaterial'

// One day closes a year and the other opens the next, so data dated from hoje is tried on both
// sides of the turn.
test.each(['2026-12-31', '2027-01-04'])(
  'em %s, um almoxarifado em dia: nada saiu sem haver, e pouco se cobra',
  async hoje => {
    const documentos = await demonstracaoDe(hoje)
    // The same id can come more than once in a collection: later fields are laid over the earlier
    // ones, as in a partial write, and the record keeps its first place in the order.
    function ler<T>(procurada: string): T[] {
      const porId = new Map<string, object>()
      for (const { colecao, id, dados } of documentos)
        if (colecao === procurada) porId.set(id, { ...porId.get(id), ...dados, id })
      return [...porId.values()] as T[]
    }

    const saldos = new Map<string, number>()
    const negativos = new Set<string>()
    // The balance is checked after each movement, in the order generated, and not just at the end:
    // +5, -6, +3 ends at 2, yet passes through -1 and leaves its key in negativos.
    for (const { itemId, tamanho, localId, delta } of ler<MovimentoDoAlmoxarifado>('almox_movimentos')) {
      const chave = [itemId, tamanho, localId].join()
      const saldo = (saldos.get(chave) ?? 0) + delta
      saldos.set(chave, saldo)
      if (saldo < 0) negativos.add(chave)
    }
    expect([...negativos]).toEqual([])

    const posses = ler<PosseGuardada>('almox_posses')
    const trocas = [...fichasDeEpiPorPessoa(posses, hoje, false).values()].filter(f => f.trocasVencidas.length)
    const atrasados = possesDeHoje(posses, hoje).filter(({ atrasado }) => atrasado)

    const agoraMs = instanteDoDia(hoje, 15 * 60)
    const pessoasDesligadas = new Set(
      ler<Funcionario>('funcionarios').flatMap(pessoa => (estaAtivaEm(pessoa) ? [] : pessoa.id)),
    )
    const vencimentosDe = (ativo: Ativo) =>
      ativo.especificacoes
        ? vencimentosDosCampos(ativo, camposDoTipo(acharTipoDoCatalogo(ativo.categoria, definicoesDosTipos), null))
        : []
    const comAlerta = ler<Ativo>('ativos').flatMap(ativo => {
      const alertas = alertasDoAtivo(ativo, agoraMs, { agoraMs, pessoasDesligadas, vencimentosDe })
      return alertas.length ? [[ativo.patrimonio, ...alertas.map(({ texto }) => texto)]] : []
    })
    // With none, the demonstration would have nothing to show in that list; above five, it would
    // no longer be a stockroom in good order.
    for (const lista of [trocas, atrasados, comAlerta]) {
      expect(lista.length).toBeGreaterThan(0)
      expect(lista.length).toBeLessThanOrEqual(5)
    }
  },
)
