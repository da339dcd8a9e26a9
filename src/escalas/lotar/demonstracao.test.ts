import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import type { LoteDeEscala } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { alertasDasEscalas } from './alertas'
import { montarCadastros } from './cadastros'
import { linhasDeEscala } from './listaDeEscalas'
import { planoDeDesfazerLote } from './planoDeDesfazer'

test('a demonstração tem uma causa para cada alerta, e um lote que se desfaz', async () => {
  const hoje = '2027-03-01'
  const documentos = await demonstracaoDe(hoje)
  function ler<T>(procurada: string): T[] {
    const porId = new Map<string, object>()
    for (const { colecao, id, dados } of documentos)
      if (colecao === procurada) porId.set(id, { ...porId.get(id), ...dados, id })
    return [...porId.values()] as T[]
  }
  const cadastros = montarCadastros({
    escalas: ler('escalas'),
    pessoas: ler('funcionarios'),
    postos: ler('postos'),
    clientes: [],
  })
  const expedientes = expedientesDosPostos({ postos: cadastros.postos, config: null })
  const linhas = linhasDeEscala(cadastros.escalas, cadastros, hoje, expedientes)
  const alertas = alertasDasEscalas({ linhas, cadastros, expedientes, hoje, podeZerar: true, semDono: 4 })
  expect(new Set(alertas.map(({ titulo }) => titulo)).size).toBe(11)
  expect(planoDeDesfazerLote(ler<LoteDeEscala>('escalas_lotes')[0], cadastros, hoje).restaurar).toHaveLength(4)
})
