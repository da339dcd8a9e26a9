import { expect, test } from 'vitest'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { abrirCasa } from './paraTestes'

/*
 * Na quinta, dia 12, três docas ficam sem relógio. Os tablets da 1 e da 2 estavam sem rede desde as 7h40, e neles ainda se entrou às 8h;
 * às 8h15, antes de se darem por parados, a central desativa um e exclui o outro. O da Doca 3 tinha rede até ser desativado, e com ele
 * arruma-se um que já lá não servia há um ano.
 */

const casa = await abrirCasa('2026-11-01')
const { gravar, banco, raiz, em } = casa
const DIA = '2026-11-12'
const FERIADOS = ['2026-11-02', '2026-11-20']
const uteis = diasDoMes('2026-11').filter((dia: Dia) => diaDaSemana(dia) % 6 > 0 && !FERIADOS.includes(dia))

await gravar('empresas/e', { nome: 'Alfa', cnpj: '11222333000181' })
for (const [id, nome, ultimoAcesso] of [
  ['doca1', 'Ana', '07:40'],
  ['doca2', 'Bia', '07:40'],
  ['doca3', 'Caio', '08:13'],
] as const) {
  const contrato = { cargo: 'Porteiro', empresaId: 'e', vinculo: 'CLT - Prazo Indeterminado', salarioCentavos: 3000_00 }
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar(`postos/${id}`, { nome: `Doca ${id.at(-1)}`, clienteId: 'c', regimeEscala: 'escala' })
  await gravar(`dispositivos/${id}`, { postoId: id, ativo: true })
  await gravar(`aparelhos/${id}`, {
    ...{ dispositivoTipo: 'ponto', dispositivoPareadoId: id },
    ultimoAcesso: new Date(`${DIA}T${ultimoAcesso}:00-03:00`).toISOString(),
  })
  await gravar(`funcionarios/${id}`, {
    ...{ nome, status: 'Ativo', admissao: '2026-11-01', pontoDesde: '2026-11-01' },
    ...contrato,
  })
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: id, status: 'Ativo', ...jornada })
  await casa.baterPonto(
    id,
    uteis.filter(dia => dia !== DIA),
    'E08:00 A12:00 R13:00 S17:00',
  )
}
await gravar('dispositivos/velho', { postoId: 'doca3', ativo: true })
await gravar('aparelhos/velho', {
  ...{ dispositivoTipo: 'ponto', dispositivoPareadoId: 'velho' },
  ultimoAcesso: '2025-11-12T10:00:00.000Z',
})

test('fechar pergunta pelo dia que ficou no tablet desligado sem sinal, ainda que ele se tenha excluído', async () => {
  em(DIA, '08:15')
  await gravar('dispositivos/doca1', { ativo: false })
  await banco.apagar(`${raiz}/dispositivos/doca2`)
  await gravar('dispositivos/doca3', { ativo: false })
  await gravar('dispositivos/velho', { ativo: false })
  em('2026-12-01')
  const perguntas = await casa.fecharFolha('2026-11', 'e', '2026-12-04').catch(erro => erro.details.ressalvas)
  expect(perguntas.map(({ texto }: { texto: string }) => texto)).toContain(
    'Com falta num dia em que o relógio do posto estava sem sinal: Ana, Bia, em Doca 1 (12/11) e Doca 2 (12/11). Se trabalharam, digite as batidas antes de fechar.',
  )
})
