// @vitest-environment happy-dom
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import type { RespostaDoSignatario } from '../tipos'
import { NADA_PREENCHIDO } from './preenchimento'
import { novoRascunho } from './rascunhoDaResposta'
import { chaveDaSessaoGuardada } from './sessaoGuardada'
import { useEnvioDaResposta } from './useEnvioDaResposta'
import { useLinkDeAssinatura } from './useLinkDeAssinatura'

/**
 * The view these tests start from. The far expiry matters where it is read back from
 * sessionStorage: with no finished answer, retomarSessaoGuardada returns null once sessaoExpiraEm
 * has passed.
 */
const vista: VistaDeQuemAssina = {
  sessao: 's',
  sessaoExpiraEm: '2099-01-01T00:00:00.000Z',
  envelope: { titulo: 'Contrato', modo: 'assinatura', documentos: [] },
  eu: {
    id: 'ana',
    nome: 'Ana Lima',
    campos: [],
    respostasPossiveis: ['assinou', 'recusou'],
    pedeCpf: false,
    rubricarTodas: false,
    metodos: ['certificado'],
    evidencias: [],
    anexoPedido: '',
    pelaEmpresa: false,
    provedoresDeNuvem: [],
  },
  textos: { versao: '1', leitura: '', termos: '', motivosDeRecusa: [] },
}

test('quem assina com certificado é mandado ao passo dele, e não a desenhar; com ele feito, só conclui', async () => {
  const pedir = vi.fn().mockResolvedValue({ ok: true, respondeuEm: 'agora' })
  const aoResponder = vi.fn()
  // Reading and terms are already accepted, which leaves the certificate as the one thing that
  // differs between the two renders.
  const rascunho = { ...novoRascunho(vista, {} as VistaDoLink), leu: true, aceitou: true }
  const abrir = (digital: typeof rascunho.digital) =>
    renderHook(() =>
      useEnvioDaResposta({
        vista,
        rascunho: { ...rascunho, digital },
        baixados: {},
        todosAbertos: true,
        pedir,
        aoResponder,
        aoSair: vi.fn(),
      }),
    ).result
  const semAssinar = abrir(null)
  // faltas stays empty until a first attempt sets cobrando, so the attempt has to come before the
  // check. Awaiting act lets the state updates land before current is read.
  await act(() => semAssinar.current.enviarResposta())
  // An exact match: the demand for the certificate is the sole entry, with nothing about a
  // signature to draw, because preenchimentoDe has already put the digital one in.
  expect(semAssinar.current.faltas).toEqual([expect.stringContaining('Assine primeiro com o certificado')])
  expect(pedir).not.toHaveBeenCalled()

  const assinado = abrir({ titular: 'Ana Lima', como: 'certificado-arquivo' })
  await act(() => assinado.current.enviarResposta())
  expect(pedir).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ assinatura: { tipo: 'digital' } }))
  // em is the respondeuEm that pedir resolved with, not the browser's clock.
  expect(aoResponder).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ em: 'agora', resposta: 'assinou' }))
})

test('o anexo que falta diz-se como foi pedido', async () => {
  const eu = { ...vista.eu, evidencias: [{ tipo: 'anexo' as const, enviada: false }] }
  const faltas = async (anexoPedido: string) => {
    const comAnexo = { ...vista, eu: { ...eu, anexoPedido } }
    const rascunho = novoRascunho(comAnexo, {} as VistaDoLink)
    const opcoes = { baixados: {}, todosAbertos: true, pedir: vi.fn(), aoResponder: vi.fn(), aoSair: vi.fn() }
    const { result } = renderHook(() => useEnvioDaResposta({ vista: comAnexo, rascunho, ...opcoes }))
    await act(() => result.current.enviarResposta())
    return result.current.faltas
  }
  // toContain rather than an exact list: this draft is otherwise untouched, so other missing items
  // may stand beside the attachment.
  expect(await faltas('Comprovante de conta bancária')).toContain('Falta enviar: Comprovante de conta bancária.')
  expect(await faltas('')).toContain('Falta enviar: anexo.')
})

test('a resposta que ninguém ouviu vai outra vez como foi, ainda que o tempo passe', async () => {
  const pedir = vi.fn().mockResolvedValue({ ok: true })
  // Queued ahead of the default, so the first call fails and the next succeeds. The error must be
  // one that ninguemRespondeu accepts, or the hook would drop the request instead of keeping it
  // for the retry.
  pedir.mockRejectedValueOnce(new ErroDaNuvem('unavailable', 'Sem rede.'))
  const digital = { titular: 'Ana Lima', como: 'certificado-arquivo' as const }
  const rascunho = { ...novoRascunho(vista, {} as VistaDoLink), leu: true, aceitou: true, digital }
  const opcoes = { vista, baixados: {}, todosAbertos: true, pedir, aoResponder: vi.fn(), aoSair: vi.fn() }
  const { result, rerender } = renderHook(
    inicio => useEnvioDaResposta({ ...opcoes, rascunho: { ...rascunho, inicio } }),
    { initialProps: rascunho.inicio },
  )
  await act(() => result.current.enviarResposta())
  // Moving inicio back 60 000 ms makes the retry count about 60 seconds where the first attempt
  // counted about 0. Nothing else in the draft changes.
  rerender(rascunho.inicio - 60_000)
  await act(() => result.current.enviarResposta())
  const [[primeira], [segunda]] = pedir.mock.calls as [[object], [object]]
  // The comparison covers segundos too, so a freshly built request would fail here.
  expect(segunda).toEqual(primeira)
})

test('recarregada, a página traz o que a pessoa já preencheu, e a assinatura que foi fazer no provedor', () => {
  const link = { orgId: 'alfa', token: 't' }
  const chave = chaveDaSessaoGuardada('alfa', 't')
  const lerGuardada = () => JSON.parse(sessionStorage.getItem(chave)!)
  // Stands for a code already confirmed. A non-null abrir, even an empty object, keeps the hook
  // from asking the server for the view, and a null pronto keeps it from refreshing one, so no
  // request leaves this test.
  sessionStorage.setItem(chave, JSON.stringify({ v: 1, abrir: {}, validar: vista, pronto: null }))
  // Each call mounts the hook anew, as a reload would; sessionStorage is all that the two mounts
  // share.
  const abrir = () => renderHook(() => useLinkDeAssinatura(link)).result
  const antes = abrir()
  const preenchimento = { ...NADA_PREENCHIDO, textos: { rg: '12.345' } }
  // The change is written to storage inside the state update. A Set turns into an empty object
  // under JSON.stringify, so paginasVistas survives just because the draft is converted on the way
  // out and back.
  act(() => antes.current.aoMudarRascunho(() => ({ preenchimento, leu: true, paginasVistas: new Set(['d1:1']) })))
  const digital = { titular: 'Ana Lima', como: 'certificado-nuvem' }
  // Only abrir is replaced, and the stored draft stays as it was. The digital signature expected
  // below therefore has to be picked up from abrir when the draft is resumed.
  sessionStorage.setItem(chave, JSON.stringify({ ...lerGuardada(), abrir: { assinaturaDigital: digital } }))

  const depois = abrir()
  expect(depois.current.rascunho).toMatchObject({
    preenchimento,
    leu: true,
    paginasVistas: new Set(['d1:1']),
    digital,
  })
  act(() => depois.current.aoResponder({ res: { ok: true } as never, em: 'agora', resposta: 'assinou' }))
  // A null draft adds no key at all to what is stored, so the property is absent rather than null.
  expect(lerGuardada()).not.toHaveProperty('rascunho')
})

test('quem descreveu um erro e acabou por concordar não manda o que já não se lê na tela', async () => {
  const pedir = vi.fn().mockResolvedValue({ ok: true, respondeuEm: 'agora' })
  const doEspelho = { ...vista, eu: { ...vista.eu, respostasPossiveis: ['concordo', 'nao-concordo'] as never } }
  // The draft is made from a view whose method is the code, because the hook takes the method from
  // the draft and not from vista. With a certificate it would ask for the digital signature and
  // send nothing.
  const rascunho = {
    ...novoRascunho({ ...vista, eu: { ...vista.eu, metodos: ['codigo'] } }, {} as VistaDoLink),
    preenchimento: { ...NADA_PREENCHIDO, assinatura: { tipo: 'digitada' as const, nome: 'Ana Lima' } },
    leu: true,
    aceitou: true,
    motivo: 'Faltou o dia 5.',
  }
  const enviar = async (resposta: RespostaDoSignatario) => {
    const opcoes = { baixados: {}, todosAbertos: true, pedir, aoResponder: vi.fn(), aoSair: vi.fn() }
    const { result } = renderHook(() =>
      useEnvioDaResposta({ ...opcoes, vista: doEspelho, rascunho: { ...rascunho, resposta } }),
    )
    await act(() => result.current.enviarResposta())
  }
  await enviar('nao-concordo')
  await enviar('concordo')
  // Both sends start from the same written motivo. The disagreement carries it; the agreement goes
  // with null, since the hook passes the text on only for answers where pedeDescricao holds.
  expect(pedir.mock.calls.map(([{ motivo }]) => motivo)).toEqual(['Faltou o dia 5.', null])
})

test('duas provas que se enviam ao mesmo tempo ficam as duas enviadas', () => {
  const porEnviar = [
    { tipo: 'selfie', enviada: false },
    { tipo: 'anexo', enviada: false },
  ] as const
  const comProvas = { ...vista, eu: { ...vista.eu, evidencias: porEnviar } }
  // A token of its own gives a separate storage key, so nothing left by the earlier test is read
  // here.
  sessionStorage.setItem(
    chaveDaSessaoGuardada('alfa', 'provas'),
    JSON.stringify({ v: 1, abrir: {}, validar: comProvas, pronto: null }),
  )
  const { result } = renderHook(() => useLinkDeAssinatura({ orgId: 'alfa', token: 'provas' }))
  // Taken once and used for both changes, like two uploads that began in the same render.
  const { aoMudarVista } = result.current
  const aoEnviar = (tipo: string) =>
    aoMudarVista(({ eu }) => ({
      eu: { ...eu, evidencias: eu.evidencias.map(uma => (uma.tipo === tipo ? { ...uma, enviada: true } : uma)) },
    }))
  act(() => aoEnviar('selfie'))
  // This has to build on the state the selfie left, [true, false], to reach [true, true]. If
  // aoMudarVista used the view of the render it came from, the selfie would go back to not sent.
  act(() => aoEnviar('anexo'))
  expect(result.current.validar!.eu.evidencias.map(({ enviada }) => enviada)).toEqual([true, true])
})
