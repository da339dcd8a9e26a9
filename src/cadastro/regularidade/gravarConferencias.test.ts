/*
 * Runs a batch of three declarations against the test server and checks what is saved, skipped and
 * announced. One person has a file, one has none and one is INATIVO, so a single run covers the
 * full record, the record without proof and the blocked one. The session is opened before the
 * test, since seeding and reading go through its servidor.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Funcionario } from '../tipos'
import { casarLoteDeDeclaracoes, type LinhaDaFila } from './casarLoteDeDeclaracoes'
import type { DeclaracaoLida } from './declaracaoDaPf'
import { avisoDeFaltaDoPapel, avisoDoLote, gravarConferencias } from './gravarConferencias'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}/funcionarios`
const hoje = '2026-03-10'

const { servidor } = await entrarNoAmbienteDeTeste('RH')

const CPFS = ['52998224725', '11144477735', '12345678909']
const declaracao = (cpf: string, situacao = 'ATIVO'): DeclaracaoLida => ({
  ok: true,
  tipo: 'VIGILANTE',
  situacao,
  cpf,
  nome: 'X',
  uf: 'RJ',
  habilitacoes: [],
  cnvValidadeISO: '2028-01-01',
  reciclagemValidadeISO: '2027-01-01',
})

test('o lote grava quem está pronto, guarda o papel e diz de quem ele faltou', async () => {
  const fila = CPFS.map((cpf, i): LinhaDaFila => ({ id: `p${i}`, colecao: 'funcionarios', nome: `Pessoa ${i}`, cpf }))
  for (const { id, nome, cpf } of fila)
    await servidor.banco.gravar(`${RAIZ}/${id}`, { nome, cpf, status: 'Ativo', cnvValidade: '2026-01-01' })
  // Only index 2 is INATIVO, which blocks it and keeps it out of the saving.
  const lidas = CPFS.map((cpf, i) => ({
    arquivo: `${i}.pdf`,
    declaracao: declaracao(cpf, i === 2 ? 'INATIVO' : 'ATIVO'),
  }))
  // One file for three results: files are matched by index, so only p0 has one. The accents and
  // the space in its name are checked in the stored address further down.
  const pdf = new File(['%PDF-1.4\n%%EOF'], 'Declaração Ação.pdf', { type: 'application/pdf' })

  const andamento: number[] = []
  const lote = await gravarConferencias(
    casarLoteDeDeclaracoes(lidas, fila, hoje),
    [pdf],
    { hoje, nome: 'Rosana' },
    feitas => void andamento.push(feitas),
  )

  const [comPapel, semPapel, impedida] = await Promise.all(
    fila.map(({ id }) => servidor.banco.ler<Funcionario>(`${RAIZ}/${id}`)),
  )
  const conferida = { cnvConferidoEm: hoje, cnvConferidoPor: 'Rosana', cnvValidade: '2028-01-01' }
  expect(comPapel).toMatchObject({ ...conferida, reciclagemValidade: '2027-01-01' })
  expect(decodeURIComponent(comPapel!.cnvDeclaracaoUrl!)).toMatch(
    /pessoal\/declaracoes-pf\/p0\/\d+-Declaracao_Acao\.pdf/,
  )
  expect(semPapel).toMatchObject(conferida)
  expect(semPapel).not.toHaveProperty('cnvDeclaracaoUrl')
  // The seeded date stays, although this declaration also says 2028-01-01.
  expect(impedida).toMatchObject({ cnvValidade: '2026-01-01' })
  expect(impedida).not.toHaveProperty('cnvConferidoEm')
  // The blocked person is skipped before the count, so progress ends at 2 and not at 3.
  expect(andamento).toEqual([1, 2])
  expect(avisoDoLote(lote)).toEqual({ texto: '2 conferência(s) gravada(s) de uma vez.', tipo: 'success' })
  expect(avisoDeFaltaDoPapel(lote)).toContain(
    'de 1 pessoa(s): Pessoa 1 (o arquivo não estava mais disponível na tela). A conferência foi gravada',
  )
})
