/*
 * Holds texts for whoever integrates another system: a curl request that creates a document, a
 * sample notice and a Node.js check of its signature. The request is a function because the
 * address to call is passed in; the notice takes its header name from the shared constant and so
 * follows it.
 */
import { CABECALHO_DA_ASSINATURA_DO_WEBHOOK } from '../envelope/provas'

export const exemploDeCriar = (endereco: string): string => `curl -X POST ${endereco} \\
  -H "Authorization: Bearer SUA_CHAVE" \\
  -H "Idempotency-Key: contrato-1234" \\
  -H "Content-Type: application/json" \\
  -d '{
    "titulo": "Contrato de prestação de serviços",
    "prazoDias": 15,
    "ordem": "paralela",
    "documentos": [{ "nome": "contrato.pdf", "conteudo": "PDF_EM_BASE64" }],
    "pessoas": [{ "nome": "Ana Lima", "email": "ana@empresa.com.br" }]
  }'`

/**
 * `t` counts seconds: 1767225600 is the same instant as the `em` in the body.
 */
export const EXEMPLO_DO_AVISO = `POST https://sistema.com.br/avisos
${CABECALHO_DA_ASSINATURA_DO_WEBHOOK}: t=1767225600,s=9f86d081884c7d65…

{
  "id": "o mesmo, se o aviso se repetir",
  "evento": "documento.concluido",
  "em": "2026-01-01T00:00:00.000Z",
  "documento": {
    "id": "…",
    "titulo": "Contrato de prestação de serviços",
    "situacao": "concluido",
    "codigoVerificacao": "…",
    "sha256": "…"
  }
}`

/**
 * The pattern demands 64 hex digits because timingSafeEqual throws on buffers of different
 * lengths; 64 digits make the 32 bytes of a SHA-256 digest.
 */
export const EXEMPLO_DE_CONFERIR = `// Em Node.js. "corpo" são os bytes como chegaram, antes de os ler como JSON.
const { createHmac, timingSafeEqual } = require('node:crypto')

function veioDaqui(cabecalho, corpo, segredo) {
  const [, t, s] = /^t=(\\d+),s=([0-9a-f]{64})$/.exec(cabecalho) ?? []
  if (!t || Math.abs(Date.now() / 1000 - t) > 300) return false
  const certo = createHmac('sha256', segredo).update(t + '.' + corpo).digest()
  return timingSafeEqual(certo, Buffer.from(s, 'hex'))
}`
