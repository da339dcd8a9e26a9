/*
 * Checks `gravarPessoa` on one stored person who is off the team, first as a correction and then
 * as a new addition, the second call working on the document the first one left.
 */
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { PessoaDeTerceiro, Terceiro } from '../tipos'
import { gravarPessoa } from './gravarPessoa'
import { PESSOA_EM_BRANCO } from './pessoaDeTerceiro'

const { servidor } = await entrarNoAmbienteDeTeste('Admin')

test('quem volta à equipe fica com o que já se sabia dele; quem um colega tirou não volta por lhe corrigirem o telefone', async () => {
  const caminho = `orgs/${lerOrgIdAtual()}/terceiros_pessoas/ze`
  const de = { nome: 'Zé Lima', cpf: '52998224725', funcao: 'Som', empresaId: 'e', placa: 'ABC1D23' }
  await servidor.banco.gravar(caminho, { ...de, ativo: false })
  const ze = { ...de, id: 'ze', ativo: true } as PessoaDeTerceiro
  const empresa = { id: 'e', nome: 'Som' } as Terceiro
  const aoAbrir = { ...PESSOA_EM_BRANCO, nome: de.nome, cpf: de.cpf, funcao: de.funcao }
  const form = { ...aoAbrir, telefone: '21999990000' }

  // The page still holds him as active while the stored document says otherwise; the correction
  // must change the phone and leave `ativo` alone.
  await gravarPessoa({ pessoa: ze, empresa, todas: [ze], aoAbrir, form })
  expect(await servidor.banco.ler(caminho)).toMatchObject({ ativo: false, telefone: form.telefone })
  const todas = [{ ...ze, ativo: false }]
  // With no `pessoa`, the CPF finds him among those who left. The plate is blank in both forms, so
  // it is no change and the stored one stays.
  await gravarPessoa({ pessoa: null, empresa, todas, aoAbrir: PESSOA_EM_BRANCO, form })
  expect(await servidor.banco.ler(caminho)).toMatchObject({ ativo: true, placa: de.placa })
})
