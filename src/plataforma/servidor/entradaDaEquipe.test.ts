import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { abrirEntradaDaEquipe } from './entradaDaEquipe'

const servidor = await abrirServidorDosTestes({ equipe: ['ana@plataforma.example', 'bia@plataforma.example'] })
const entrar = async (email: string, senha: string) =>
  (await servidor.contas.conferirToken((await servidor.contas.entrar(email, senha, 'teste')).token)).marcas

test('quem está na lista ganha a entrada no console, e quem tinha tomado o endereço a perde', async () => {
  const senha = 'senha-de-outro'
  await servidor.contas.criar({ email: 'bia@plataforma.example', senha })
  expect(await entrar('bia@plataforma.example', senha)).not.toHaveProperty('equipe')
  for (const email of ['Ana@plataforma.example', 'bia@plataforma.example'])
    expect(await entrar(email, await abrirEntradaDaEquipe(servidor, email))).toMatchObject({ equipe: true })
  await expect(entrar('bia@plataforma.example', senha)).rejects.toMatchObject({ code: 'auth/invalid-credential' })
  await expect(abrirEntradaDaEquipe(servidor, 'outro@plataforma.example')).rejects.toThrow('EQUIPE')
})
