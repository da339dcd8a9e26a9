/*
 * Holds the window in which a company is registered or edited. It keeps two drafts, the company's
 * own data and its eSocial data, each with its own errors, start date and save. Creating a company
 * leaves the window open and turns it into an edit, so that the person sees what is missing;
 * saving an existing one closes it. The stored company is taken from the live list, while the
 * drafts keep what is being typed.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { Empresa } from '../tipos'
import { ConvencoesDaEmpresa } from './ConvencoesDaEmpresa'
import { podeMexerNasEmpresas } from './direitos'
import { abrirEsocialDaEmpresa, errosDoEsocialDaEmpresa, esocialParaGravar } from './esocialDaEmpresa'
import { FaltasDaEmpresa } from './FaltasDaEmpresa'
import { abrirEmpresaParaEditar, empresaParaGravar, errosDaEmpresa } from './formularioDaEmpresa'
import { irParaSecao } from './irParaSecao'
import { MudancaDaEmpresa, useMudancaDaEmpresa } from './MudancaDaEmpresa'
import { faltasDaEmpresa } from './prontidao'
import { SecaoDoEsocial } from './SecaoDoEsocial'
import { camposEscritos, salvarEmpresa, salvarEsocialDaEmpresa } from './salvarEmpresa'
import { SecaoDaIdentificacao, SecaoDaTributacao, SecaoDoRecebimento } from './secoesDaEmpresa'

// A seção do que falta só existe depois de a empresa ser gravada.
const ESPERA_DA_SECAO_MS = 80

interface PropsDaJanela {
  /** Nula para cadastrar uma nova. */
  empresa: Empresa | null
  /**
   * Besides finding the current copy of the open company, the list is used to check the form
   * against the others and to offer them in the eSocial section.
   */
  empresas: readonly Empresa[]
  aoFechar: () => void
}

export function JanelaDaEmpresa({ empresa, empresas, aoFechar }: PropsDaJanela) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  // Starts as the company received and becomes the saved one after a registration. That is what
  // switches the window from creating to editing.
  const [aberta, setAberta] = useState(empresa)
  // A new company opens from an empty object, so the form has the same shape in both cases.
  const ficha = useRascunho(() => abrirEmpresaParaEditar(empresa ?? {}))
  const esocial = useRascunho(() => abrirEsocialDaEmpresa(empresa ?? {}))

  // A lista ao vivo traz o que outra pessoa, ou outra seção, acabou de gravar.
  const guardada = aberta && (empresas.find(({ id }) => id === aberta.id) ?? aberta)
  const comEsocial = podeAbrir(role, 'esocial', permissoes, isSuperAdmin)
  // The right asked for follows the state of the window: inserting before the first save, editing
  // after it.
  const podeSalvar = podeMexerNasEmpresas(ator, guardada ? 'editar' : 'inserir')
  const faltas = guardada ? faltasDaEmpresa(guardada) : []
  const alterada = ficha.alterado || esocial.alterado
  // What the last saved draft would write, the basis for telling what changed.
  const era = empresaParaGravar(ficha.salvo, guardada)
  // Lays the fields now written in the form over that basis. With FAP 1 saved and '1,5' typed,
  // 'era' has 1 and 'agora' has 1.5, and the window asks since when.
  const agora = { ...era, ...camposEscritos(empresaParaGravar(ficha.form, guardada)) }
  const mudancaDaFicha = useMudancaDaEmpresa(guardada, era, agora)
  const esocialDeAgora = esocialParaGravar(esocial.form, esocial.salvo, guardada?.esocial)
  // The eSocial data is saved apart, so it answers for its own starting date and does not borrow
  // the one given for the company.
  const mudancaDoEsocial = useMudancaDaEmpresa(guardada, { esocial: guardada?.esocial }, { esocial: esocialDeAgora })
  // The missing start date joins the field errors, so one check before saving covers both.
  const daEmpresa = useErrosDoFormulario(() => ({
    ...errosDaEmpresa(ficha.form, empresas, guardada?.id ?? null),
    desdeQuando: mudancaDaFicha.erro,
  }))
  const doEsocial = useErrosDoFormulario(() => ({
    ...errosDoEsocialDaEmpresa(esocial.form),
    desdeQuando: mudancaDoEsocial.erro,
  }))
  const { gravar, gravando: gravandoEmpresa } = useGravacao()
  const { gravar: gravarEsocial, gravando: gravandoEsocial } = useGravacao({
    frase: erro => `Não foi possível salvar: ${(erro as Error).message}`,
  })
  const salvando = gravandoEmpresa || gravandoEsocial

  async function salvar() {
    // True means there are errors to show, and nothing is written.
    if (daEmpresa.cobrarErros()) return
    const salvou = await gravar(async () => {
      const salva = await salvarEmpresa(ficha.form, ficha.salvo, guardada, mudancaDaFicha.valeDesde)
      // Runs only after the write succeeded. If saving fails, the draft still counts as changed
      // and nothing typed is lost.
      ficha.marcarSalvo()
      mudancaDaFicha.recomecar()
      // 'guardada' is the value from when the click happened, so it tells an edit from a
      // registration even after setAberta below.
      if (guardada) return 'Empresa atualizada!'
      setAberta(salva)
      setTimeout(() => irParaSecao('falta'), ESPERA_DA_SECAO_MS)
      return 'Empresa cadastrada! Veja o que falta para usar.'
    })
    // After a registration 'guardada' is still null here, so the window stays open. After an edit
    // it closes, unless the eSocial draft has unsaved changes and the person prefers to stay.
    if (salvou && guardada && (!esocial.alterado || (await confirmarSaidaSemSalvar()))) aoFechar()
  }

  // Takes the company as an argument because eSocial data can only be saved on one that is already
  // stored. The window stays open afterwards.
  async function salvarEsocial(empresaDoEsocial: Empresa) {
    if (doEsocial.cobrarErros()) return
    await gravarEsocial(async () => {
      await salvarEsocialDaEmpresa(esocial.form, esocial.salvo, empresaDoEsocial, mudancaDoEsocial.valeDesde)
      esocial.marcarSalvo()
      mudancaDoEsocial.recomecar()
      return 'Dados do eSocial da empresa salvos. Se o S-1000 já foi aceito, a mudança vira uma alteração na Central do eSocial.'
    })
  }

  // Marks a section only for gaps that block some use and are solved in it. Lighter gaps, and
  // those solved on another screen, do not raise the alert.
  const impedeEm = (secao: string) =>
    faltas.some(({ gravidade, onde }) => gravidade === 'impede' && onde.tipo === 'secao' && onde.id === secao)
  // The ids must match those of the gaps and of irParaSecao, or the alert and the jump miss their
  // section. Two entries depend on context: eSocial on the person's access, and the missing items
  // on a stored company.
  const secoes = [
    { id: 'identificacao', titulo: 'Identificação' },
    { id: 'recebimento', titulo: 'Recebimento' },
    { id: 'tributacao', titulo: 'Tributação e encargos' },
    ...(comEsocial ? [{ id: 'esocial', titulo: 'eSocial' }] : []),
    { id: 'convencoes', titulo: 'Sindicatos e convenções' },
    ...(guardada ? [{ id: 'falta', titulo: 'O que falta' }] : []),
  ].map(secao => ({ ...secao, alerta: impedeEm(secao.id) }))
  // The company sections share one draft and one set of errors, so the main button saves them
  // together.
  const daFicha = { form: ficha.form, mudar: ficha.mudar, guardada, erros: daEmpresa.erros }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterada}
      tipo="Empresa do grupo"
      titulo={guardada?.nome ?? 'Nova empresa'}
      secoes={secoes}
      principal={{
        rotulo: guardada ? 'Salvar' : 'Cadastrar empresa',
        gravando: salvando,
        disabled: !podeSalvar,
        aoClicar: salvar,
      }}
    >
      <SecaoDaIdentificacao {...daFicha} />
      <SecaoDoRecebimento {...daFicha} />
      <SecaoDaTributacao
        {...daFicha}
        mudanca={<MudancaDaEmpresa mudanca={mudancaDaFicha} error={daEmpresa.erros.desdeQuando} />}
      />
      {comEsocial && (
        <SecaoDoEsocial
          form={esocial.form}
          erros={doEsocial.erros}
          mudanca={<MudancaDaEmpresa mudanca={mudancaDoEsocial} error={doEsocial.erros.desdeQuando} />}
          mudar={mudanca => esocial.mudar(antes => ({ ...antes, ...mudanca }))}
          guardada={guardada}
          outrasEmpresas={empresas.filter(({ id }) => id !== guardada?.id)}
          alterado={esocial.alterado}
          salvando={salvando}
          aoSalvar={() => guardada && void salvarEsocial(guardada)}
        />
      )}
      <ConvencoesDaEmpresa empresaId={guardada?.id ?? null} />
      {guardada && <FaltasDaEmpresa faltas={faltas} comEsocial={comEsocial} />}
    </FormularioEmJanela>
  )
}
