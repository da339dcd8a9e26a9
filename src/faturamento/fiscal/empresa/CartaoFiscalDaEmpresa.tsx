/*
 * Shows one company's fiscal card and saves it. The form on screen is layered at each render from
 * the stored data, a suggested municipality and the draft held by the parent, so untouched fields
 * keep following the database. Typing only grows the draft; saving converts the stored and the
 * edited form to the same shape, writes them as an edit and then clears the draft. Without admin
 * rights the fields are read-only and the save buttons are absent.
 */
import { useState } from 'react'
import { podeMexerNasEmpresas } from '@/cadastro/empresas/direitos'
import type { Empresa } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { formatarCnpj } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { pendenciasDoPerfilDaReinf } from '@/esocial/reinf/fonte'
import { JanelaDoPerfil } from '@/esocial/reinf/tela/JanelaDoPerfil'
import { useAuth } from '@/sessao/contexto'
import { municipioDaEmpresa, useProcuraDeCidades } from '../cidades'
import { regimeDaEmpresa } from '../regimeDaEmpresa'
import { CamposFiscais } from './CamposFiscais'
import { CertificadoDaEmpresa } from './CertificadoDaEmpresa'
import { errosDoFormularioFiscal, type FormularioFiscal, fiscalParaGravar, formularioFiscal } from './formularioFiscal'

function PerfilNaReinf({ empresa }: { empresa: Empresa }) {
  const { ator } = useAuth()
  const [aberto, setAberto] = useState(false)
  // Only the number of pending items matters: 0 reads as a complete profile, anything else as
  // incomplete.
  const faltas = pendenciasDoPerfilDaReinf(empresa, useFonteDaBase()).length
  return (
    <>
      <Selo discreto tom={faltas ? 'atencao' : 'ok'}>
        EFD-Reinf: perfil {faltas ? 'incompleto' : 'completo'}
      </Selo>
      {podeMexerNasEmpresas(ator, 'editar') && (
        <Botao variante="escritorio" onClick={() => setAberto(true)}>
          Perfil da EFD-Reinf
        </Botao>
      )}
      {aberto && <JanelaDoPerfil empresa={empresa} aoFechar={() => setAberto(false)} />}
    </>
  )
}

interface Props {
  empresa: Empresa
  ehAdmin: boolean
  /** Só o que se digitou: o resto do cartão acompanha o que está gravado. */
  rascunho: Partial<FormularioFiscal> | undefined
  /**
   * Passing undefined drops the draft, which is how both discarding and a finished save return the
   * card to the stored values.
   */
  aoRascunhar: (rascunho: Partial<FormularioFiscal> | undefined) => void
}

export function CartaoFiscalDaEmpresa({ empresa, ehAdmin, rascunho, aoRascunhar }: Props) {
  const { gravar, gravando } = useGravacao()
  const gravado = formularioFiscal(empresa)
  const trava = useTravaDosCampos('empresas', null, empresa)
  const procurar = useProcuraDeCidades()
  // The company's own city is proposed only to someone able to save it, when none is stored and
  // the field is not locked.
  const comecaNaDela = ehAdmin && !gravado.municipioIbge && !trava.travado('fiscal.municipioIbge')
  // Later spreads win, so a municipality the user cleared stays cleared, since '' in the draft
  // beats the suggestion. The suggestion alone is not a draft: no discard button appears, yet
  // saving writes it.
  const form = {
    ...gravado,
    ...(comecaNaDela && { municipioIbge: municipioDaEmpresa(empresa, procurar)?.ibge ?? '' }),
    ...rascunho,
  }

  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoFormularioFiscal(form))

  async function salvar() {
    // Both sides go through the same conversion against the same stored map, so they differ only
    // where the form does. A suggested municipality counts as a change, because it is in form but
    // not in gravado.
    const [antes, depois] = [gravado, form].map(campos => ({ fiscal: fiscalParaGravar(campos, empresa.fiscal) }))
    // The failure is rethrown with a message built from the attempted edit, so the lines below do
    // not run and the draft survives for another try.
    await gravarEdicao('empresas', empresa.id, antes!, depois!).catch(erro => {
      const recusada = { oQue: 'salvar os dados fiscais', colecao: 'empresas', antes: empresa, depois: depois! }
      throw new Error(recusaDaTrava(erro, recusada))
    })
    // The draft goes only after the write succeeds; clearing it earlier would lose the typing on a
    // failure.
    aoRascunhar(undefined)
    return 'Dados fiscais salvos.'
  }

  // On the save button, a truthy result from cobrarErros stops the chain, so gravar runs only for
  // a form without errors. The button stays available without a draft, which lets the suggested
  // municipality be saved untouched.
  return (
    <section aria-label={empresa.nome} className="cartao sm:p-5">
      <CabecalhoDoCartao
        apoio={`CNPJ ${formatarCnpj(empresa.cnpj)} · ${regimeDaEmpresa(empresa)?.rotulo ?? 'sem regime tributário no cadastro'}`}
        acoes={<PerfilNaReinf empresa={empresa} />}
      >
        {empresa.nome}
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        <CamposFiscais
          empresa={empresa}
          form={form}
          erros={erros}
          mudar={ehAdmin ? campos => aoRascunhar({ ...rascunho, ...campos }) : undefined}
        />
        {ehAdmin && (
          <div className="flex flex-wrap justify-end gap-2">
            {rascunho && (
              <Botao variante="fantasma" disabled={gravando} onClick={() => aoRascunhar(undefined)}>
                Descartar
              </Botao>
            )}
            <Botao
              variante={rascunho ? 'primario' : 'secundario'}
              disabled={gravando}
              onClick={() => cobrarErros() || gravar(salvar)}
            >
              Salvar dados fiscais
            </Botao>
          </div>
        )}
        <CertificadoDaEmpresa empresa={empresa} ehAdmin={ehAdmin} />
      </div>
    </section>
  )
}
