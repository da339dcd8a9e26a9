import { expect, test } from 'vitest'
import { destinoDaPendencia } from '../moldura/destinoDaPendencia'
import type { DiaDoPonto } from '../ponto/pontoDoMes'
import { pendenciasDaPessoa } from './pendencias'

test.each([
  [['2026-12-01'], 'Faltou uma batida em 01/12/2026', 'pedir/ponto_esquecido?dia=2026-12-01'],
  [['2026-12-01', '2026-12-03'], 'Faltaram batidas em 2 dias', 'pedir/ponto_esquecido'],
])('a batida que faltou em %j abre o pedido já com o dia, se for só um', (dias, titulo, caminho) => {
  const nada = { pedidos: null, paraAssinar: null, publicados: null, materiais: null, validades: [], papeis: null }
  const [pendencia] = pendenciasDaPessoa({ ...nada, diasParaOlhar: dias.map(dia => ({ dia }) as DiaDoPonto) })
  expect([pendencia!.titulo, destinoDaPendencia(pendencia!)]).toEqual([titulo, caminho])
})
