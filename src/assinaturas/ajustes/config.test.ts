/*
 * Checks the rules of the signing settings: stored data is completed with defaults, a bad draft is
 * refused with a given sentence, and whoever enters a request gets channels and proofs according
 * to the settings. The refusal cases start from configParaEnvio() without arguments, which is
 * complete and valid, and change one field each, so a failure points at that field. The last test
 * covers who in a department can sign, using the data of the accounts.
 */
import { expect, test } from 'vitest'
import { enderecoInterno } from '@/shell/entrada/enderecoInterno'
import type { AssinaturasConfig } from '../tipos'
import { aplicarPadroesAoSignatario, configParaEdicao, configParaEnvio, errosDaConfig } from './config'
import { setoresComQuemPodeAssinar } from './setores'

/**
 * A rule that is met has texto false, which becomes an empty array and vanishes in flatMap; only
 * the sentences of broken rules remain.
 */
const problemasDaConfig = (config: AssinaturasConfig) => errosDaConfig(config).flatMap(({ texto }) => texto || [])

test('faltem os ajustes ou estejam estragados, o envio tem os padrões inteiros', () => {
  const padrao = configParaEnvio()
  expect(padrao).toMatchObject({
    prazoDiasPadrao: 15,
    lembreteACadaDiasPadrao: 3,
    ordemPadrao: 'paralela',
    canaisPadrao: ['email', 'whatsapp'],
    pedirCpfDeColaborador: true,
    prazosDeGuarda: [{ anos: 5 }, { anos: 20 }, { anos: 5 }, { anos: 10 }],
  })
  expect(padrao.motivosDeRecusa.at(-1)).toBe('Outro')
  // The values are wrong in different ways: '9' is text, 31 is over the limit, 'pombo' is not a
  // known channel, 'sim' is not the boolean true, and the reasons hold only an empty text and a
  // number.
  const estragado = {
    prazoDiasPadrao: '9',
    lembreteACadaDiasPadrao: 31,
    ordemPadrao: 'x',
    canaisPadrao: ['pombo'],
    canalDiferenteDoLink: 'sim',
    motivosDeRecusa: ['', 3],
    prazosPorTipo: { contrato: 0 },
    lembretePadrao: { vezesPorDia: 9, porDias: 1 },
  }
  expect(configParaEnvio(estragado)).toEqual(padrao)
  // The edit form gets the same result because the default reasons already end in "Outro" and fit
  // the limits, so trimming and cutting change nothing.
  expect(configParaEdicao(estragado)).toEqual(padrao)
  expect(problemasDaConfig(padrao)).toEqual([])
  // Fourteen reasons go in, with "Outro" in second place. Without it there are 13, the cut leaves
  // 9, and "Outro" put back at the end makes 10.
  const motivos = ['A', 'Outro', ...Array.from({ length: 12 }, (_, i) => `B${i}`)]
  expect(configParaEdicao({ motivosDeRecusa: motivos }).motivosDeRecusa).toHaveLength(10)
})

test.each<[Partial<AssinaturasConfig>, string]>([
  [{ prazoDiasPadrao: 0 }, 'O prazo padrão vai de 1 a 180 dias.'],
  [{ canaisPadrao: [] }, 'Marque ao menos um canal para o código.'],
  [{ assinaturaDoEmail: 'RH da Alfa\nalfaservicos.com.br' }, 'A assinatura do e-mail não pode ter link'],
  [{ assinaturaDoEmail: 'HTTPS://alfa' }, 'A assinatura do e-mail não pode ter link'],
  [{ motivosDeRecusa: ['A', 'Outro', 'B'] }, 'tem de terminar em "Outro"'],
  [{ prazosDeGuarda: [{ categoria: 'fiscal', anos: 2.5 }] }, 'Os prazos de guarda vão de 0 a 100 anos'],
  [{ prazosDeGuarda: [{ categoria: 'fiscal', anos: 101 }] }, 'Os prazos de guarda vão de 0 a 100 anos'],
  [{ setores: [{ id: 'a', nome: ' ', responsaveis: [] }] }, 'Todo setor precisa de um nome.'],
  [{ prazosPorTipo: { contrato: 181 } }, 'O prazo de cada tipo vai de 1 a 180 dias.'],
  [{ lembretePadrao: { vezesPorDia: 4, porDias: 1 } }, 'Lembrete padrão: de 0 a 3 vezes por dia'],
])('não se salva %o', (mudanca, frase) => {
  // The array with a single sentence also demands that no other rule complains about the same
  // change.
  expect(problemasDaConfig({ ...configParaEnvio(), ...mudanca })).toEqual([expect.stringContaining(frase)])
})

test('a assinatura do e-mail sem site passa, com ponto e tudo', () => {
  // "Pessoal. Comércio" has a space after the full stop, so it is not taken for an address ending
  // in ".com".
  const assinaturaDoEmail = 'Depto. Pessoal. Comércio e Serviços Ltda.'
  expect(problemasDaConfig({ ...configParaEnvio(), assinaturaDoEmail })).toEqual([])
})

test('quem entra num envio segue os ajustes: por onde vai o código, e se confirma o CPF', () => {
  const pessoa = { origem: 'ficha', canais: ['email', 'whatsapp'], canalDoLink: 'whatsapp', fatores: ['cpf'] } as const
  const aplicar = (dados: object, config: Partial<AssinaturasConfig>) =>
    aplicarPadroesAoSignatario({ ...pessoa, ...dados } as never, { ...configParaEnvio(), ...config }) as object
  const canalDiferenteDoLink = true
  expect(aplicar({}, {})).toEqual(pessoa)
  // The link goes by whatsapp, so only email is left for the code.
  expect(aplicar({}, { canalDiferenteDoLink })).toMatchObject({ canais: ['email'] })
  // Taking out the channel of the link would leave none, so the only one stays.
  expect(aplicar({ canais: ['whatsapp'] }, { canalDiferenteDoLink })).toMatchObject({ canais: ['whatsapp'] })
  // The person has no sms, so the default finds nothing to keep and the person's own channels
  // stand.
  expect(aplicar({}, { canaisPadrao: ['sms'] })).toMatchObject({ canais: pessoa.canais })
  expect(aplicar({}, { pedirCpfDeColaborador: false })).toMatchObject({ fatores: [] })
  // The switch about the CPF only reaches those whose origem is 'ficha'.
  expect(aplicar({ origem: 'fora' }, { pedirCpfDeColaborador: false })).toMatchObject({ fatores: ['cpf'] })
})

test('pela empresa só aparece quem recebe o código, com o nome e o e-mail de hoje', () => {
  // Of the five, three are left out and counted in foraDaRegra: rui is inactive, bia has only an
  // internal address, and foi has no account.
  const responsaveis = ['ana', 'rui', 'bia', 'leo', 'foi'].map(uid => ({
    uid,
    nome: 'Antigo',
    email: 'antigo@x.com.br',
  }))
  const contas = [
    { uid: 'ana', nome: 'Ana', email: ' Ana@x.com.br', ativo: true },
    { uid: 'rui', nome: 'Rui', email: 'rui@x.com.br', ativo: false },
    { uid: 'bia', nome: 'Bia', email: enderecoInterno('bia', 'alfa'), ativo: true, loginUsuario: 'bia' },
    // Entra pelo usuário ou pelo e-mail.
    { uid: 'leo', nome: 'Leo', email: 'leo@x.com.br', ativo: true, loginUsuario: 'leo' },
  ]
  expect(
    setoresComQuemPodeAssinar([{ id: 'dp', nome: 'DP', responsaveis }], new Map(contas.map(c => [c.uid, c]))),
  ).toEqual([
    {
      id: 'dp',
      nome: 'DP',
      responsaveis: [
        { uid: 'ana', nome: 'Ana', email: 'ana@x.com.br' },
        { uid: 'leo', nome: 'Leo', email: 'leo@x.com.br' },
      ],
      foraDaRegra: 3,
    },
  ])
})
