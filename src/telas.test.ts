import { expect, test } from 'vitest'
import { telaDoSistema } from '@/sessao/permissoes/registro'
import { salas } from './telas'

test('toda tela feita está no registro: fora dele, só um Admin a abriria, e ela não estaria em menu nenhum', () =>
  expect(Object.keys(salas.telas).filter(key => !telaDoSistema(key))).toEqual([]))
