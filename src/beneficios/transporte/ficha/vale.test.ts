import { expect, test } from 'vitest'
import type { TrabalhoRemoto, ValeTransporteDaFicha } from '@/cadastro/tipos'
import { aprovarProposta, rotaFicaVelha } from './rotaDoVale'
import { normalizarTrabalhoRemoto, resumoDoTrabalhoRemoto } from './trabalhoRemoto'

const REMOTO: TrabalhoRemoto = {
  regime: 'hibrido',
  diasDaSemana: [1, 3],
  de: '2026-02-01',
  ate: '',
  referencia: '',
  presencialEm: [],
  por: null,
  em: '',
}

test.each([
  [null, 'nenhum — todo dia de escala dá VT'],
  [REMOTO, 'híbrido (seg, qua), desde 01/02/2026'],
  [{ ...REMOTO, diasDaSemana: [], ate: '2026-05-31' }, 'híbrido (sem dias), desde 01/02/2026 até 31/05/2026'],
  [{ ...REMOTO, regime: 'integral' as const, de: '' }, 'integral, desde ?'],
])('trabalho remoto %o', (remoto, resumo) =>
  expect(resumoDoTrabalhoRemoto(normalizarTrabalhoRemoto(remoto))).toBe(resumo),
)

test('aprovar a rota proposta a põe no lugar da outra e conta por quê', () => {
  const trechos = [
    { id: 't', descricao: '483', modo: 'onibus' as const, tarifaId: null, tarifaCentavos: 470, viagensDia: 2 },
  ]
  const em = '2026-06-01T10:00:00Z'
  const rotaProposta = {
    trechos,
    resumo: 'Ônibus 483',
    duracaoMin: 40,
    origem: 'Casa',
    destino: 'Posto',
    motivo: 'endereco-mudou',
    em,
  }
  const vale: ValeTransporteDaFicha = { rotaProposta, rotaDesatualizada: true, trechos: [] }
  expect(aprovarProposta(vale, { em, porNome: 'Rosana', valorDiaCentavos: 940 })).toMatchObject({
    trechos,
    rotaResumo: 'Ônibus 483',
    rotaDesatualizada: false,
    rotaProposta: null,
    historico: [{ resumo: 'Proposta aprovada (endereço mudou): Ônibus 483', valorDiaCentavos: 940 }],
  })
})

test.each([
  ['mudou de rua', ['logradouro', 'tel'], { rotaResumo: 'Ônibus 483' }, true],
  ['mudou de telefone', ['tel'], { rotaResumo: 'Ônibus 483' }, false],
  ['nunca teve rota', ['cep'], {}, false],
])('a rota de quem %s fica velha: %o', (_, campos, vale, velha) => expect(rotaFicaVelha(campos, vale)).toBe(velha))
