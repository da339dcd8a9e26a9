/*
 * Checks that a reservation held by another record blocks a new one only while that record still
 * has the CPF.
 */
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { colecaoDasReservas, idDaReserva } from '../chaves/catalogo'
import { reservarChaves } from './reservarChaves'

const servidor = await abrirServidorDosTestes()

const CPF = '529.982.247-25'
/**
 * Built from the bare digits while the records carry punctuation, so both forms must lead to the
 * same key.
 */
const reserva = `orgs/alfa/${colecaoDasReservas('prestadores')}/${idDaReserva('alfa', 'documento', '52998224725')}`

test.each([
  ['de quem tem o CPF impede', { cpf: CPF }, 'velho'],
  ['de quem já o trocou não impede', { cpf: '' }, null],
])('a reserva %s', async (_, velho, dono) => {
  await servidor.banco.gravar('orgs/alfa/prestadores/velho', velho)
  await servidor.banco.gravar(reserva, { ref: 'velho' })
  const achado = await servidor.banco.transacao(t =>
    reservarChaves(t, 'alfa', { colecao: 'prestadores', id: 'novo', dados: { cpf: CPF } }),
  )
  expect(achado).toBe(dono)
  // A blocked attempt leaves the reservation with 'velho'; a null answer means it now points to
  // 'novo'.
  expect(await servidor.banco.ler(reserva)).toMatchObject({ ref: dono ?? 'novo' })
})
