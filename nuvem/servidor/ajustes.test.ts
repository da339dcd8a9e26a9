import { expect, test } from 'vitest'
import { type Ajustes, ajustesDoProcesso, lerFuso } from './ajustes'

const SMTP_URL = 'smtps://eu%40x.example:p%23@smtp.x.example:465'
const COM_CORREIO = { SMTP_URL, EMAIL_REMETENTE: 'eu@x.example' }
const ENDERECO_PUBLICO = 'https://x.example'

test('sem nada escrito, ou com tudo certo, abre sem dizer nada', () => {
  const vazios = { PORT: '', ENDERECO_PUBLICO: '', SMTP_URL: '', EQUIPE: '', ATRAS_DE_PROXY: '', DEMONSTRACAO: ' ' }
  for (const env of [{}, vazios])
    expect(ajustesDoProcesso(env)).toMatchObject({ porta: 3000, atrasDeProxy: false, demonstracao: true, avisos: [] })
  expect(ajustesDoProcesso({ ...COM_CORREIO, ENDERECO_PUBLICO })).toMatchObject({
    enderecoPublico: ENDERECO_PUBLICO,
    avisos: [],
  })
})

test.each<[env: NodeJS.ProcessEnv, frase: string]>([
  [{ PORT: 'x' }, 'PORT não é uma porta: "x".'],
  [{ FUSO: 'Manaus' }, 'FUSO não é um fuso: "Manaus". Escreva-o como "America/Manaus".'],
  [{ VITE_FUSO: '-04:00' }, 'VITE_FUSO não é um fuso: "-04:00".'],
])('%o impede de abrir', (env, frase) => {
  expect(() => ajustesDoProcesso(env)).toThrow(frase)
})

test('o fuso entende-se como a pessoa o escreveu', () => {
  expect(['"america/manaus" ', 'Manaus', '', undefined].map(lerFuso)).toEqual([
    'America/Manaus',
    undefined,
    undefined,
    undefined,
  ])
})

test.each<[env: NodeJS.ProcessEnv, vale: Partial<Ajustes>]>([
  [{ PORT: '"8080" ' }, { porta: 8080 }],
  [{ ENDERECO_PUBLICO: ' "HTTPS://X.example:443/" ' }, { enderecoPublico: ENDERECO_PUBLICO }],
  [{ ENDERECO_PUBLICO: "'https://x.example/sistema//'" }, { enderecoPublico: 'https://x.example/sistema' }],
  [
    { ORIGENS: 'https://App.example/, capacitor://localhost' },
    { origens: ['https://app.example', 'capacitor://localhost'] },
  ],
  [
    { ATRAS_DE_PROXY: 'true', DEMONSTRACAO: 'False' },
    { atrasDeProxy: true, demonstracao: false },
  ],
  [
    { ATRAS_DE_PROXY: '1', DEMONSTRACAO: '"não"' },
    { atrasDeProxy: true, demonstracao: false },
  ],
  [{ EQUIPE: '"Ana@x.example; bia@x.example"' }, { equipe: ['ana@x.example', 'bia@x.example'] }],
])('%o entende-se como a pessoa o escreveu', (env, vale) => {
  expect(ajustesDoProcesso(env)).toMatchObject({ ...vale, avisos: [] })
})

test.each<[env: NodeJS.ProcessEnv, frase: string, vale: Partial<Ajustes>]>([
  [{ ENDERECO_PUBLICO: 'X.example/' }, '"X.example/" vale "https://x.example"', { enderecoPublico: ENDERECO_PUBLICO }],
  [{ ENDERECO_PUBLICO: '10.0.0.5:3000' }, 'tem de começar por', { enderecoPublico: 'http://10.0.0.5:3000' }],
  [{ ENDERECO_PUBLICO: 'https//x.example' }, '"https//x.example" não vale', { enderecoPublico: undefined }],
  [{ ATRAS_DE_PROXY: 'nginx' }, '"nginx" vale "nao"', { atrasDeProxy: false }],
  [{ EQUIPE: 'ana@x.example, bia' }, '"bia" não é um', { equipe: ['ana@x.example'] }],
  [{ ...COM_CORREIO, SMTP_URL: 'smtp.x.example' }, 'Nenhum e-mail sai', { variaveis: { SMTP_URL: '' } }],
  [{ SMTP_URL: 'smtps://eu:se#nha@smtp.x.example:465' }, 'Nenhum e-mail sai', { variaveis: { SMTP_URL: '' } }],
  [{ SMTP_URL }, 'Falta EMAIL_REMETENTE', {}],
  [COM_CORREIO, 'Falta ENDERECO_PUBLICO', { variaveis: COM_CORREIO }],
])('com %o abre, e diz o que está errado sem mostrar a senha', (env, frase, vale) => {
  const ajustes = ajustesDoProcesso(env)
  expect(ajustes).toMatchObject({ ...vale, avisos: [expect.stringContaining(frase)] })
  expect(ajustes.avisos.join()).not.toContain('se#nha')
})
