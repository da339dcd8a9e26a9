import { expect, test } from 'vitest'
import { ajustesDoProcesso, oQueFaltaAjustar } from './ajustes'

const COM_CORREIO = { SMTP_URL: 'smtps://eu%40x.example:p%23@smtp.x.example:465', EMAIL_REMETENTE: 'eu@x.example' }

test.each<[env: NodeJS.ProcessEnv, frase: string]>([
  [{ PORT: 'x' }, 'PORT não é uma porta: "x".'],
  [{ ENDERECO_PUBLICO: 'sistema.example' }, 'ENDERECO_PUBLICO tem de começar por'],
  [{ ENDERECO_PUBLICO: 'https:/sistema.example' }, 'ENDERECO_PUBLICO tem de começar por'],
  [{ SMTP_URL: 'smtp.x.example' }, 'SMTP_URL tem de ser como'],
  [{ SMTP_URL: 'smtps://eu:se#nha@smtp.x.example:465' }, 'SMTP_URL tem de ser como'],
  [{ ATRAS_DE_PROXY: 'true' }, 'ATRAS_DE_PROXY tem de ser "sim" ou "nao": "true".'],
  [{ DEMONSTRACAO: 'false' }, 'DEMONSTRACAO tem de ser "sim" ou "nao": "false".'],
  [{ EQUIPE: 'a@x.example;b@x.example' }, '"a@x.example;b@x.example" não é um.'],
])('%o não abre, e diz por quê sem mostrar a senha', (env, frase) => {
  const abrir = () => ajustesDoProcesso(env)
  expect(abrir).toThrow(frase)
  expect(abrir).not.toThrow('se#nha')
})

test('sem nada escrito abre tudo, e "não" também se escreve com til', () => {
  expect(ajustesDoProcesso({ ATRAS_DE_PROXY: '' })).toMatchObject({ atrasDeProxy: false, demonstracao: true })
  const ditos = ajustesDoProcesso({ ATRAS_DE_PROXY: 'Sim', DEMONSTRACAO: 'não' })
  expect(ditos).toMatchObject({ atrasDeProxy: true, demonstracao: false })
})

test.each<[env: NodeJS.ProcessEnv, falta: string | null]>([
  [{}, null],
  [{ SMTP_URL: COM_CORREIO.SMTP_URL }, 'Falta EMAIL_REMETENTE'],
  [COM_CORREIO, 'Falta ENDERECO_PUBLICO'],
  [{ ...COM_CORREIO, ENDERECO_PUBLICO: 'https://x.example/' }, null],
])('com %o, o que falta é dito ao abrir: %s', (env, falta) => {
  const dito = oQueFaltaAjustar(ajustesDoProcesso(env))
  expect(dito).toEqual(falta && expect.stringContaining(falta))
})
