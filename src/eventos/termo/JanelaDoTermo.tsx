/*
 * Shows the term of one night in a window, with its review, a block for each side's signature and
 * a print button. useTermoDaNoite holds the shared state and the actions, and this component
 * passes that same object down to the two signing blocks. Each block shows the signature when it
 * exists, or the ways to obtain it when the user may edit. A drawing for the house starts by
 * storing desenho in the hook, which makes the window open the pad; the company form opens a pad
 * of its own.
 */
import { Copy, Printer } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { avisoDoEnderecoLocal } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import type { Evento } from '../tipos'
import { Assinada } from './Assinada'
import { dataHoraCurta } from './assinaturaDaEmpresa'
import { FormularioDaAssinaturaDaEmpresa } from './FormularioDaAssinaturaDaEmpresa'
import { RevisaoDoTermo } from './RevisaoDoTermo'
import { type TermoDaNoite, useTermoDaNoite } from './useTermoDaNoite'

/**
 * Both signing blocks use this near their link buttons. It renders nothing when
 * avisoDoEnderecoLocal has no text to give.
 */
function SeSoAbreAqui() {
  const aviso = avisoDoEnderecoLocal()
  return aviso && <AvisoEmLinha>{aviso}</AvisoEmLinha>
}

/**
 * The house signs through a link or on this device. For the second way the fields are copied into
 * desenho with ponta "casa", and JanelaDoTermo draws the pad from there, so the pad is not a child
 * of this block.
 */
function AssinarPelaCasa({ daNoite: { gravando, mandarACasa, setDesenho } }: { daNoite: TermoDaNoite }) {
  // Only the name is required: the draw button stays disabled while it is blank or just spaces.
  // Role and document may go on empty.
  const [form, setForm] = useState({ nome: '', cargo: '', documento: '' })
  return (
    <div className="flex flex-col gap-3">
      <Botao
        variante="secundario"
        className="self-start"
        icone={<Copy aria-hidden size={16} />}
        disabled={gravando}
        onClick={() => void mandarACasa()}
      >
        Mandar o link à casa
      </Botao>
      <SeSoAbreAqui />
      <p className="text-sm text-slate-600">Ou assine aqui, com o responsável ao lado:</p>
      <GradeDoFormulario minimo="11rem">
        <CampoForm label="Nome do responsável">
          <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => setForm({ ...form, nome })} />
        </CampoForm>
        <CampoForm label="Cargo do responsável">
          <CampoTexto maxLength={160} value={form.cargo} aoMudar={cargo => setForm({ ...form, cargo })} />
        </CampoForm>
        <CampoForm label="Documento">
          <CampoTexto maxLength={60} value={form.documento} aoMudar={documento => setForm({ ...form, documento })} />
        </CampoForm>
      </GradeDoFormulario>
      <Botao
        variante="secundario"
        className="self-start"
        disabled={gravando || !form.nome.trim()}
        onClick={() => setDesenho({ ponta: 'casa', ...form })}
      >
        Desenhar a assinatura da casa
      </Botao>
    </div>
  )
}

/**
 * Offers three ways to get the company's signature: apply the stored one, sign now or send a link.
 * Signing now swaps the buttons for the form, which comes back here through aoFechar.
 */
function AssinarPelaEmpresa({ evento, daNoite }: { evento: Evento; daNoite: TermoDaNoite }) {
  const { gravando, assinarComPadrao, assinarPelaEmpresa, mandarAEmpresa } = daNoite
  const [assinando, setAssinando] = useState(false)
  // A link counts as valid when its hash exists and its expiry is still ahead. A missing expiry is
  // parsed as NaN, and NaN compared with the clock gives false, so no "vale até" text appears. The
  // result is worked out on each render and changes only that text; a new link can be sent either
  // way.
  const linkVale =
    !!evento.assinaturaEmpresaTokenHash && Date.parse(evento.assinaturaEmpresaTokenValidoAte ?? '') > agoraEmMs()
  // The form gets assinarPelaEmpresa directly, so the boolean that closes it comes from the hook.
  if (assinando)
    return (
      <FormularioDaAssinaturaDaEmpresa
        ocupado={gravando}
        aoAssinar={assinarPelaEmpresa}
        aoFechar={() => setAssinando(false)}
      />
    )
  return (
    <div className="flex flex-col gap-2">
      <p className="text-sm text-slate-700">
        Falta a assinatura da empresa
        {linkVale && ` · link enviado, vale até ${dataHoraCurta(evento.assinaturaEmpresaTokenValidoAte)}`}
      </p>
      <div className="flex flex-wrap gap-2">
        <Botao
          variante="escritorio"
          disabled={gravando}
          title="Aplica a assinatura-padrão da empresa no termo (guardada uma vez, um clique depois)"
          onClick={() => void assinarComPadrao()}
        >
          Assinatura-padrão
        </Botao>
        <Botao variante="escritorio" disabled={gravando} onClick={() => setAssinando(true)}>
          Assinar agora
        </Botao>
        <Botao
          variante="escritorio"
          disabled={gravando}
          title="Link de uso único, 72 h, para o coordenador assinar pela empresa no celular dele"
          onClick={() => void mandarAEmpresa()}
        >
          Mandar link
        </Botao>
      </div>
    </div>
  )
}

/** O termo de uma noite: conferir, mandar à casa, assinar pelas duas pontas e imprimir. */
export function JanelaDoTermo({ evento, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const daNoite = useTermoDaNoite(evento)
  // desenho is both the data of the pending signature and the switch for the pad: setting it opens
  // the pad, and cancelling puts it back to null.
  const { termo, falha, gravando, desenho, setDesenho, aoDesenhar, anularDaCasa, anularDaEmpresa } = daNoite
  // Without this permission the window is read-only: signatures and review still show and printing
  // still works, but the signing blocks and annul buttons are left out. Annulling the company's
  // signature also asks for the Admin role.
  const podeAgir = !!ator && atorPode(ator, 'editar')
  // While the term is loading the empty object makes both signatures null, so the code below has
  // one "not signed" value to test instead of null and undefined.
  const { assinaturaLocal: casa = null, assinaturaEmpresa: empresa = null } = termo ?? {}
  // The skeleton shows only while there is neither a term nor a failure. A failure does not hide a
  // term already loaded, so the notice and the content can appear together.
  return (
    <Janela
      open
      size="lg"
      title="Termo de execução"
      subtitulo={`${nomeDoEvento(evento)}, ${diaBr(evento.data)}`}
      salvando={gravando}
      aoFechar={aoFechar}
      footer={
        <Botao
          variante="secundario"
          icone={<Printer aria-hidden size={16} />}
          disabled={!termo || gravando}
          onClick={() => void daNoite.imprimir()}
        >
          Imprimir as 2 vias
        </Botao>
      }
    >
      {falha && <Aviso gravidade="impede">{falha}</Aviso>}
      {!termo && !falha && <Esqueleto linhas={6} />}
      {termo && (
        <div className="flex flex-col gap-5">
          <RevisaoDoTermo {...termo} />
          <BlocoDaJanela titulo="Pela casa">
            {casa ? (
              <Assinada
                titulo="Assinado pela casa"
                assinatura={casa}
                aoAnular={podeAgir ? () => void anularDaCasa(casa) : null}
              />
            ) : (
              podeAgir && <AssinarPelaCasa daNoite={daNoite} />
            )}
          </BlocoDaJanela>
          <BlocoDaJanela titulo="Pela empresa">
            {empresa ? (
              <Assinada
                titulo="Pela empresa"
                assinatura={empresa}
                aoAnular={podeAgir && temPapel(ator, 'Admin') ? () => void anularDaEmpresa(empresa) : null}
              />
            ) : (
              podeAgir && <AssinarPelaEmpresa evento={evento} daNoite={daNoite} />
            )}
            {casa && !empresa && podeAgir && <SeSoAbreAqui />}
          </BlocoDaJanela>
        </div>
      )}
      {desenho && (
        <AssinaturaPad
          variante="escritorio"
          titulo={desenho.ponta === 'casa' ? desenho.nome : `${desenho.nome} — pela empresa`}
          subtitulo={desenho.cargo || undefined}
          confirmarLabel="Confirmar assinatura ✔"
          aoConfirmar={rubrica => aoDesenhar(desenho, rubrica)}
          aoCancelar={() => setDesenho(null)}
        />
      )}
    </Janela>
  )
}
