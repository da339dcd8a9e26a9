/*
 * Draws the eSocial part of an employee's contract form: general codes, working hours,
 * apprenticeship and transfer from another company. It keeps no state of its own. Values are read
 * from `ficha.form.esocial`, and edits go back through `mudarEsocial`, or through the imported
 * field components that receive `ficha`. The subsections hand over a whole block at a time, so
 * they spread the current block before adding the edited part. Error texts are looked up in
 * `ficha.erros` by the same key that `idDoCampo` receives. Reading depends on `pode.lerTudo` and
 * editing on `pode.esocial`.
 */
import { formatarCnpj } from '@/data/texto/documento'
import { comVirgula } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_LARGA, SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { divergenciaDaJornada } from '@/escalas/conferir/divergenciaDaJornada'
import { FGTS_PARA_TODOS_DESDE } from '@/esocial/admissao/categoria'
import { normalizarJornada } from '../contrato/termos'
import { categoriasDeTrabalhador, contratacoesDeAprendiz, temposParciais, tiposDeJornada } from '../dominios'
import type { EsocialDaFicha } from '../tipos'
import type { RascunhoDoEsocial } from './blocoEsocial'
import { CodigoDoEsocial, mudarEsocial, SelecaoDeCodigo, TextoDoEsocial } from './campos'
import type { PropsDaAba } from './tipos'
import { idDoCampo } from './useCursorNoCampo'

/**
 * Month names in Portuguese, taken from a day in the middle of each month, far from any month
 * boundary. The position matters: the select below uses `i + 1` as the option id, so January is 1
 * and December 12. No month is 0, which lets `Number(dtBase) || undefined` turn an empty choice
 * into no value.
 */
const MESES = Array.from({ length: 12 }, (_, i) => new Date(2024, i, 15).toLocaleDateString('pt-BR', { month: 'long' }))

/**
 * Drops whatever is not a digit and then cuts at 14, so "11.222.333/0001-81" becomes
 * "11222333000181". The union's CNPJ is kept as bare digits, while the apprentice and transfer
 * blocks keep theirs with punctuation, at most 18 characters.
 */
const soOsDigitosDoCnpj = (texto: string) => texto.replace(/\D/g, '').slice(0, 14)

function SecaoDaJornada({ ficha }: PropsDaAba) {
  // A record without this block reads as an empty object, so the fields below start blank instead
  // of failing.
  const jornada = ficha.form.esocial?.jornada ?? {}
  // Spreads the current block first, because `mudarEsocial` receives the whole `jornada`; with
  // `parte` alone, typing the weekly hours would send a block without the type and the
  // description.
  const mudar = (parte: NonNullable<RascunhoDoEsocial['jornada']>) =>
    mudarEsocial(ficha, { jornada: { ...jornada, ...parte } })
  // The comparison runs on the draft, not on saved data. The draft is normalised first, since the
  // form may hold half-typed text, and a record that has no id yet goes in with an empty one.
  const comoEsta = { id: ficha.id ?? '', esocial: { jornada: normalizarJornada(jornada) } }
  // Worked out again on each render, so the warning follows what is typed. Its button replaces the
  // whole `jornada` with `divergencia.proposta` and does not merge, unlike `mudar`.
  const divergencia = divergenciaDaJornada(comoEsta, ficha.lotacoes)
  return (
    <SubsecaoDoFormulario titulo="Jornada do contrato">
      {divergencia && (
        <Aviso gravidade="atencao">
          <p className="mb-2">{divergencia.texto}</p>
          <Botao variante="secundario" onClick={() => mudarEsocial(ficha, { jornada: divergencia.proposta })}>
            Atualizar pela escala
          </Botao>
        </Aviso>
      )}
      <GradeDoFormulario>
        <CampoForm label="Horas por semana" error={ficha.erros['esocial.jornada']}>
          <CampoTexto
            id={idDoCampo('esocial.jornada')}
            value={comVirgula(jornada.qtdHrsSem)}
            inputMode="decimal"
            autoComplete="off"
            aoMudar={qtdHrsSem => mudar({ qtdHrsSem: qtdHrsSem.replace(/[^\d,.]/g, '').slice(0, 5) })}
          />
        </CampoForm>
        <CampoForm label="Tipo de jornada">
          <SelecaoDeCodigo
            id="ficha-tipo-de-jornada"
            lista={tiposDeJornada}
            valor={jornada.tpJornada}
            aoMudar={tpJornada => mudar({ tpJornada })}
          />
        </CampoForm>
        <CampoForm label="Tempo parcial">
          <SelecaoDeCodigo
            id="ficha-tempo-parcial"
            lista={temposParciais}
            valor={jornada.tmpParc}
            aoMudar={tmpParc => mudar({ tmpParc })}
          />
        </CampoForm>
        <CampoForm label="Descrição" className="sm:col-span-2">
          <CampoTexto value={jornada.dscJorn ?? ''} aoMudar={dscJorn => mudar({ dscJorn })} />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar checked={jornada.horNoturno ?? false} aoMudar={horNoturno => mudar({ horNoturno })}>
        Tem horas noturnas
      </LinhaDeMarcar>
    </SubsecaoDoFormulario>
  )
}

function SecaoDoAprendiz({ ficha }: PropsDaAba) {
  const aprendiz = ficha.form.esocial?.aprendiz
  // The section shows when apprentice data already exists or when the contract type contains
  // "aprendiz" in any letter case. Testing the data first keeps it reachable after the contract
  // type has been changed to something else.
  if (!aprendiz && !/aprendiz/i.test(ficha.form.vinculo ?? '')) return null
  function mudar(parte: NonNullable<EsocialDaFicha['aprendiz']>) {
    // Empty strings and undefined both count as erased: `{ indAprend: undefined, fimDoContrato: ''
    // }` has no truthy value, so the block itself is set to undefined. One filled field is enough
    // to keep it.
    const novo = { ...aprendiz, ...parte }
    // Tudo apagado, a pessoa deixa de ser aprendiz.
    mudarEsocial(ficha, { aprendiz: Object.values(novo).some(Boolean) ? novo : undefined })
  }
  // Code 2 means indirect hiring here. The choice decides both the label and the property that the
  // single CNPJ input reads and writes: `nrInsc` for 2, `cnpjEntQual` for 1. Without a code the
  // input is not drawn.
  const indireta = aprendiz?.indAprend === '2'
  const inscricao = indireta ? 'nrInsc' : 'cnpjEntQual'
  return (
    <SubsecaoDoFormulario titulo="Aprendizagem">
      <GradeDoFormulario>
        <CampoForm label="Contratação" error={ficha.erros['esocial.aprendiz']}>
          <SelecaoDeCodigo
            id={idDoCampo('esocial.aprendiz')}
            lista={contratacoesDeAprendiz}
            valor={aprendiz?.indAprend}
            aoMudar={codigo => mudar({ indAprend: codigo === '1' || codigo === '2' ? codigo : undefined })}
          />
        </CampoForm>
        <CampoForm label="Fim do contrato">
          <CampoData value={aprendiz?.fimDoContrato ?? ''} aoMudar={fimDoContrato => mudar({ fimDoContrato })} />
        </CampoForm>
        {aprendiz?.indAprend && (
          <CampoForm label={indireta ? 'CNPJ de quem cumpre a cota' : 'CNPJ da entidade qualificadora'}>
            <CampoTexto
              value={formatarCnpj(aprendiz[inscricao])}
              autoComplete="off"
              aoMudar={texto => mudar({ [inscricao]: formatarCnpj(texto).slice(0, 18) })}
            />
          </CampoForm>
        )}
      </GradeDoFormulario>
    </SubsecaoDoFormulario>
  )
}

function SecaoDaTransferencia({ ficha }: PropsDaAba) {
  // The presence of this object is what marks the person as transferred, not its contents. Ticking
  // the box stores `{}`, which is truthy and opens the fields; unticking stores undefined, and the
  // CNPJ, registration and date go with it.
  const { transferencia } = ficha.form.esocial ?? {}
  // Clearing the fields one by one leaves an object with empty values, so the box stays ticked,
  // unlike the apprentice block, which vanishes when emptied.
  const mudar = (parte: NonNullable<EsocialDaFicha['transferencia']>) =>
    mudarEsocial(ficha, { transferencia: { ...transferencia, ...parte } })
  return (
    <>
      <LinhaDeMarcar
        checked={!!transferencia}
        aoMudar={veio => mudarEsocial(ficha, { transferencia: veio ? {} : undefined })}
        detalhe="A admissão da ficha continua sendo a original, da empresa de onde a pessoa veio."
      >
        Veio transferido de outra empresa, sem rescisão?
      </LinhaDeMarcar>
      {transferencia && (
        <GradeDoFormulario>
          <CampoForm label="CNPJ da empresa anterior" error={ficha.erros['esocial.transferencia']}>
            <CampoTexto
              id={idDoCampo('esocial.transferencia')}
              value={formatarCnpj(transferencia.cnpjAnterior)}
              autoComplete="off"
              aoMudar={cnpjAnterior => mudar({ cnpjAnterior: formatarCnpj(cnpjAnterior).slice(0, 18) })}
            />
          </CampoForm>
          <CampoForm label="Matrícula lá">
            <CampoTexto
              value={transferencia.matriculaAnterior ?? ''}
              aoMudar={matriculaAnterior => mudar({ matriculaAnterior })}
            />
          </CampoForm>
          <CampoForm label="Dia da transferência">
            <CampoData value={transferencia.dtTransf ?? ''} aoMudar={dtTransf => mudar({ dtTransf })} />
          </CampoForm>
        </GradeDoFormulario>
      )}
    </>
  )
}

/** O que só o governo pergunta sobre o contrato. */
export function EsocialDoContrato({ ficha }: PropsDaAba) {
  // `admissao` is tested before it is compared with `FGTS_PARA_TODOS_DESDE`, so a record with no
  // admission date does not show the FGTS option field. The comparison is strict: a person
  // admitted on that very day does not get the field either.
  const { esocial, admissao } = ficha.form
  // Who may not read the whole record gets nothing at all. Who may read but not edit gets the
  // section inside a disabled fieldset, which turns off the native controls within it without
  // passing a flag to each one.
  if (!ficha.pode.lerTudo) return null
  return (
    <SecaoDaPagina>
      <fieldset disabled={!ficha.pode.esocial}>
        <SecaoDoFormulario id="esocial-contrato" titulo="Dados do eSocial do contrato">
          <GradeDoFormulario minimo={LARGURA_LARGA}>
            <CodigoDoEsocial ficha={ficha} campo="categoria" lista={categoriasDeTrabalhador} />
            <TextoDoEsocial ficha={ficha} campo="matriculaNoEsocial" hint="Só quando é outra que não a da ficha." />
            <CampoForm label="Data-base do sindicato" error={ficha.erros['esocial.dtBase']}>
              <Selecao
                id={idDoCampo('esocial.dtBase')}
                value={esocial?.dtBase ?? ''}
                aoEscolher={dtBase => mudarEsocial(ficha, { dtBase: Number(dtBase) || undefined })}
                vazio="Selecione…"
                opcoes={MESES.map((mes, i) => ({ id: String(i + 1), nome: mes }))}
              />
            </CampoForm>
            <CampoForm label="CNPJ do sindicato" error={ficha.erros['esocial.cnpjSindCategProf']}>
              <CampoTexto
                id={idDoCampo('esocial.cnpjSindCategProf')}
                value={formatarCnpj(esocial?.cnpjSindCategProf)}
                inputMode="numeric"
                autoComplete="off"
                aoMudar={cnpjSindCategProf =>
                  mudarEsocial(ficha, { cnpjSindCategProf: soOsDigitosDoCnpj(cnpjSindCategProf) })
                }
              />
            </CampoForm>
            {admissao && admissao < FGTS_PARA_TODOS_DESDE && (
              <CampoForm label="Dia da opção pelo FGTS" error={ficha.erros['esocial.dtOpcFGTS']}>
                <CampoData
                  id={idDoCampo('esocial.dtOpcFGTS')}
                  value={esocial?.dtOpcFGTS ?? ''}
                  aoMudar={dtOpcFGTS => mudarEsocial(ficha, { dtOpcFGTS })}
                />
              </CampoForm>
            )}
          </GradeDoFormulario>
          <SecaoDaJornada ficha={ficha} />
          <SecaoDoAprendiz ficha={ficha} />
          <SecaoDaTransferencia ficha={ficha} />
        </SecaoDoFormulario>
      </fieldset>
    </SecaoDaPagina>
  )
}
